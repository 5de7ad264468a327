// Spain's numbers of citizens (DNI), and of foreigners (NIE, with X, Y or Z in front).

/** Eight digits, or a letter and seven, and the letter that follows from them. */
export function dniValid(text: string): boolean {
  const number = text.replace(/[\s.-]+/g, '').toUpperCase();
  if (!/^[XYZ\d]\d{7}[A-Z]$/.test(number)) return false;
  const digits = number.slice(0, 8).replace(/^[XYZ]/, (letter) => String('XYZ'.indexOf(letter)));
  return 'TRWAGMYFPDXBNJZSQVHLCKE'[Number(digits) % 23] === number[8];
}
