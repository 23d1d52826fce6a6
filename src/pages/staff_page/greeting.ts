const greetings: [before: number, words: (name: string) => string][] = [
  [6, (name) => `${name},起这么早干啥呢？`],
  [9, (name) => `早上好！${name}`],
  [12, (name) => `上午好！${name}`],
  [14, (name) => `中午好！${name}`],
  [17, (name) => `下午好！${name}`],
  [19, (name) => `傍晚好！${name}`],
  [22, (name) => `晚上好！${name}`],
  [24, (name) => `${name}辛苦了,早点休息！`],
]

/** What the phone says to its user at this hour. */
export const greeting = (name = '', hour = new Date().getHours()) => greetings.find(([before]) => hour < before)![1](name)
