// The address of a page as people type it, "nasa.gov/apollo", made whole.

/** Null for what doesn't look like the address of a page. */
export function fullAddress(typed: string): string | null {
  const trimmed = typed.trim();
  if (!trimmed) return null;
  const address = /^[a-z][a-z\d+.-]*:/i.test(trimmed) ? trimmed : `https://${trimmed}`;
  if (/\s/.test(address) || !URL.canParse(address)) return null;
  const { protocol, hostname } = new URL(address);
  return /^https?:$/.test(protocol) && /[^.]\.[^.]/.test(hostname) ? address : null;
}
