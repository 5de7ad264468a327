// A short mark of a page's HTML, which goes with its picture: the picture is of the page as long as the mark is the same.

/** Another way of capturing gets another version, and with it every page another mark. */
export const THUMB_CAPTURE_VERSION = '1';

/** 16 hexadecimal digits. */
export function fingerprintHtml(html: string): string {
  const text = THUMB_CAPTURE_VERSION + html;
  return fnv1a(text, 0x811c9dc5) + fnv1a(text, 0x12345678);
}

function fnv1a(text: string, basis: number): string {
  let hash = basis;
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 16_777_619);
  return (hash >>> 0).toString(16).padStart(8, '0');
}
