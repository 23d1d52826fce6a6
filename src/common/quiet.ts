/** Ends a task that needs no further word to the user. Nobody has to catch it: the app lets it pass in silence. */
export class Quiet extends Error {}
