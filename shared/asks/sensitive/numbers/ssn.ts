// Social Security numbers of the United States. They have no check digit, only numbers that were never given out.

const NEVER_GIVEN = new Set(['078051120', '219099999', '123456789']);

/** Nine digits, with nothing between them. */
export function ssnValid(digits: string): boolean {
  return (
    /^(?!000|666|9)\d{3}(?!00)\d{2}(?!0000)\d{4}$/.test(digits) &&
    !/^(\d)\1+$/.test(digits) &&
    !NEVER_GIVEN.has(digits)
  );
}
