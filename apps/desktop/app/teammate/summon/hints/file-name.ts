/**
 * Judges by length, ending and shape whether typed text is a file name. The order of the tests
 * matters: the screenshot pattern allows spaces, so it runs before spaces without an ending rule
 * the text out.
 */
const NAME_MAX = 60;
const ENDING = /\.[\p{L}\p{N}]{2,5}$/u;
const KNOWN_ENDING =
  /\.(?:pdf|docx?|xlsx?|pptx?|txt|csv|jpe?g|png|heic|gif|mov|mp4|m4v|mp3|m4a|zip|pages|numbers|key)$/i;
const SCREENSHOT = /^screen[\s_-]?shot[\s_-]\d/i;
const CAMERA = /^(?:img|dsc|dscn|dcim|mvi|pxl|scan|screen ?shot|photo|video|vid)[\s_-]?\d{2}/i;
const JOINED = /^[\p{L}\p{N}]+(?:[_-][\p{L}\p{N}]+)+$/u;

/** "IMG_2041", "lease-2024-signed.pdf": the name of a file, not what somebody would say of it. */
export function looksLikeFileName(text: string): boolean {
  const typed = text.trim();
  if (!typed || typed.length > NAME_MAX) return false;
  if (SCREENSHOT.test(typed)) return true;
  if (/\s/.test(typed) && !ENDING.test(typed)) return false;
  if (KNOWN_ENDING.test(typed) || CAMERA.test(typed)) return true;
  if (!JOINED.test(typed)) return false;
  if (typed.includes('_')) return true;
  // Hyphens alone prove little: "lease-2024-signed" passes, while "well-known" has too few parts
  // and "2024-01-05" has no part made of letters.
  const parts = typed.split('-');
  return parts.length >= 3 && /\p{N}/u.test(typed) && parts.some((part) => /^\p{L}{2,}$/u.test(part));
}
