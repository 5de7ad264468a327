/**
 * The pictures in rich text. Word processors name their pictures by files on the person's disk, which no page may read;
 * the pictures themselves stand only in the rich text that lies on the clipboard beside the markup.
 */

/** Data addresses in the order of the text. Drawings for which there is no picture are null, so that the order holds. */
export function picturesInRtf(rtf: string): (string | null)[] {
  const pictures: (string | null)[] = [];
  for (let at = rtf.indexOf('{\\pict'); at >= 0; at = rtf.indexOf('{\\pict', at + 1)) {
    // For older readers each picture is there a second time, in a form of its own.
    if (/\{\\nonshppict\s*$/.test(rtf.slice(Math.max(0, at - 16), at))) continue;
    const { words, hex } = readGroup(rtf, at);
    const type = /\\pngblip/.test(words) ? 'png' : /\\jpegblip/.test(words) ? 'jpeg' : null;
    pictures.push(type && hex.length > 1 ? `data:image/${type};base64,${base64FromHex(hex)}` : null);
  }
  return pictures;
}

/** A picture's control words and its hexadecimal data, without the groups inside it. */
function readGroup(rtf: string, start: number): { words: string; hex: string } {
  let depth = 0;
  let own = '';
  let from = start;
  for (let at = start; at < rtf.length; at++) {
    const char = rtf[at];
    if (char !== '{' && char !== '}') continue;
    if (depth === 1) own += rtf.slice(from, at);
    depth += char === '{' ? 1 : -1;
    from = at + 1;
    if (depth === 0) break;
  }
  const words = own.match(/\\[a-z]+-?\d* ?/gi)?.join('') ?? '';
  const hex = own.replace(/\\[a-z]+-?\d* ?/gi, '').replace(/[^\da-f]/gi, '');
  return { words, hex };
}

function base64FromHex(hex: string): string {
  let bytes = '';
  for (let i = 0; i + 1 < hex.length; i += 2)
    bytes += String.fromCharCode(Number.parseInt(hex.slice(i, i + 2), 16));
  return btoa(bytes);
}
