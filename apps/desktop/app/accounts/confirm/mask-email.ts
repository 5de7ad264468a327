/** Enough of an address for its owner to know it: "ad***a@lumivex.test". */
export function maskEmail(email: string): string {
  const [name, domain] = email.split('@');
  if (!name || !domain) return email;
  return `${name.slice(0, 2)}***${name.length > 3 ? name.at(-1) : ''}@${domain}`;
}
