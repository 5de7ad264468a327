// What a page says about its encoding: `<meta charset="…">`, `<meta http-equiv … content="text/html; charset=…">`, or the
// first line of an XHTML page.
import { afterDoctype, findRealTag, tagEnd } from '../served-pages/real-tags.ts';

/** The standard name of the encoding; null when the page names none, or none that is known. */
export function declaredEncoding(text: string): string | null {
  const start = text.slice(0, REACH);
  const label = (META.exec(start) ?? XML.exec(start))?.[2];
  try {
    return label ? new TextDecoder(label).encoding : null;
  } catch {
    return null;
  }
}

/** The text with every declaration of another encoding changed to UTF-8. */
export function declaringUtf8(text: string): string {
  const start = text.slice(0, REACH);
  if (declaredEncoding(start) === 'utf-8' && !XML.test(start)) return text;
  return start.replace(META, '$1utf-8').replace(XML, '$1UTF-8') + text.slice(REACH);
}

/** The same; a text without a declaration gets one. */
export function withDeclaration(text: string): string {
  if (declaredEncoding(text)) return declaringUtf8(text);
  const isXhtml = /^\s*<\?xml|<html\b[^>]*\sxmlns=/i.test(text.slice(0, REACH));
  const [head, root] = [findRealTag(text, 'head'), findRealTag(text, 'html')];
  const at = head >= 0 ? tagEnd(text, head) : root >= 0 ? tagEnd(text, root) : afterDoctype(text);
  return `${text.slice(0, at)}<meta charset="utf-8"${isXhtml ? ' /' : ''}>${text.slice(at)}`;
}

/** The same, only where it has letters that need one. */
export function sayingItsEncoding(text: string): string {
  return declaredEncoding(text) === null && /[^\0-\x7f]/.test(text) ? withDeclaration(text) : text;
}

/** Browsers look no further either. */
const REACH = 4096;

const META = /(<meta\b[^>]{0,200}?\bcharset\s*=\s*["']?)([\w.:-]+)/i;
const XML = /^(\s*<\?xml\b[^>]{0,200}?\bencoding\s*=\s*["'])([\w.:-]+)/i;
