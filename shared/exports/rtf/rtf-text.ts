import { FORBIDDEN } from '../xml-escape.ts';

/** Text as Rich Text Format writes it, which is plain ASCII. */
export function rtfText(text: string): string {
  return text.replace(FORBIDDEN, '').replace(/[\\{}\t\n\u00a0]|[^\0-\x7f]/g, (sign) => {
    if (sign === '\t') return '\\tab ';
    if (sign === '\n') return '\\line ';
    if (sign === '\u00a0') return '\\~';
    const code = sign.charCodeAt(0);
    return code < 128 ? `\\${sign}` : `\\u${code > 32_767 ? code - 65_536 : code}?`;
  });
}
