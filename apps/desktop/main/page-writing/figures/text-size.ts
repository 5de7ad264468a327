// How wide a text is about, as nothing here can measure it: rather too wide than too narrow, for any usual typeface.

const NARROW = /[iljtfrI.,:;'’|!()[\]/\-· ]/;
const WIDE = /[mwMW@%&—…]/;
const FULL = /[\u1100-\u11ff\u2e80-\ud7ff\uf900-\ufaff\ufe30-\ufe6f\uff01-\uff60]|\p{Extended_Pictographic}/u;

export function textWidth(text: string, size: number): number {
  let width = 0;
  for (const char of text) {
    if (FULL.test(char)) width += 1.02;
    else if (WIDE.test(char)) width += 0.95;
    else if (NARROW.test(char)) width += 0.37;
    else if (/\p{M}/u.test(char)) width += 0;
    else width += /\p{Lu}/u.test(char) ? 0.73 : 0.6;
  }
  return width * size;
}

/** The lines of a text that may be so wide, of about the same length. Words that are longer are broken. */
export function wrapped(text: string, size: number, width: number): string[] {
  let lines = filled(text, size, width);
  const longestWord = widest(text.split(/\s+/), size);
  for (let less = width * 0.94; lines.length > 1 && less > longestWord; less *= 0.94) {
    const evener = filled(text, size, less);
    if (evener.length > lines.length) break;
    lines = evener;
  }
  return lines;
}

/** Each line holds as much as it can. */
function filled(text: string, size: number, width: number): string[] {
  const lines: string[] = [];
  let line = '';
  for (const word of text.split(/\s+/).filter(Boolean)) {
    if (line && textWidth(`${line} ${word}`, size) <= width) {
      line += ` ${word}`;
      continue;
    }
    if (line) lines.push(line);
    line = '';
    for (const char of word) {
      if (line && textWidth(line + char, size) > width) {
        lines.push(line);
        line = '';
      }
      line += char;
    }
  }
  if (line) lines.push(line);
  return lines;
}

export function widest(lines: string[], size: number): number {
  return Math.max(0, ...lines.map((line) => textWidth(line, size)));
}
