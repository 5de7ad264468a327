/** "6" as "⁶": whoever calculates would read 10 and a raised 6 as 106. Null for what is more than figures. */
export function raisedFigures(words: string): string | null {
  return /^[-+]?\d+$/.test(words) ? words.replace(/./g, (sign) => RAISED['0123456789+-'.indexOf(sign)]!) : null;
}

const RAISED = '⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻';
