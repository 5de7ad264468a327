/** What people type as the address of a link, what is written into the page for it, and how a link names its goal. */

/** The address to write for what was typed. Empty when nothing was, and for an address that would run a script. */
export function __normalizeLinkUrl(typed: string): string {
  const text = typed.trim();
  // Browsers pass over spaces and control characters inside a scheme, too.
  const bare = text.replace(/[\u0000-\u0020]/g, '').toLowerCase();
  if (/^(?:javascript|data|vbscript):/.test(bare)) return '';
  if (/^(?:[a-z][a-z\d+.-]*:|[/#?.])/i.test(text)) return text;
  if (!text.includes('/') && FILE.test(text)) return text;
  return /^[^\s/]+\.[^\s/]|^localhost(?:\/|$)/.test(text) ? `https://${text}` : text;
}

/** A few words for where a link leads, as its chip shows them. */
export function linkChipLabel(link: HTMLAnchorElement): string {
  const written = link.getAttribute('href')?.trim() ?? '';
  const told = written
    .replace(/^(?:mailto|tel|sms):([^?]*).*/is, '$1')
    .replace(/^(?:https?:)?\/\/(?:www\.)?/i, '');
  try {
    return decodeURI(told.replace(/\/$/, '')) || written;
  } catch {
    return told;
  }
}

const FILE = /\.(?:html?|php|aspx?|md|pdf|txt|png|jpe?g|gif|svg|webp)(?=[?#]|$)/i;
