/** A car's plate: 7 characters, or 8 for an electric car. */
export const isPlate = (text: string, longest = 8) =>
  text.length <= longest && /^[京津沪渝冀豫云辽黑湘皖鲁新苏浙赣鄂桂甘晋蒙陕吉闽贵粤青藏川宁琼使领][A-Z][A-Z0-9]{5,6}$/.test(text)
