/** An amount in yuan, without the crumbs of its arithmetic. */
export const cents = (yuan: number) => Math.round(yuan * 100) / 100
