/** Whether an address leads to a site, into a letter or to a telephone: it does so wherever its words are taken. */
export function isOutsideAddress(address: string): boolean {
  return /^(?:https?|mailto|tel):/i.test(address);
}
