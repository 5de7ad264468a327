/**
 * The web address that a typed text stands for: "example.com/me" is "https://example.com/me". Empty for every text that
 * isn't the address of a public page, such as a mailbox or a script.
 */
export function normalizeProfileUrl(typed: string): string {
  const text = typed.trim();
  // A number after the colon is a port.
  const scheme = /^([a-z][a-z\d+.-]*):(?!\d)/i.exec(text)?.[1]?.toLowerCase();
  if (!text || (scheme && scheme !== 'http' && scheme !== 'https')) return '';
  const address = URL.parse(scheme ? text : `https://${text}`);
  if (!address || address.username || address.password) return '';
  return /[^.]\.[^.]/.test(address.hostname) ? address.href : '';
}
