/** "1,250.5" at a tenth of the way is "125.0": every number of a text keeps its signs and decimals while it grows. */
export function countedTo(text: string, progress: number): string {
  if (progress >= 1) return text;
  return text.replace(/\d+(?:[.,'’\s\u202f]\d+)*/g, (number) => {
    const digits = number.replace(/\D/g, '');
    if (digits.length > 15) return number;
    const [, decimals = ''] = /[.,](\d{1,2})$/.exec(number) ?? [];
    const now = String(Math.round(Number(digits) * progress)).padStart(decimals.length + 1, '0');
    let left = now.length;
    let counted = '';
    for (let at = number.length - 1; at >= 0 && left > 0; at--) {
      counted = (/\d/.test(number[at]!) ? now[--left] : number[at]) + counted;
    }
    return counted;
  });
}
