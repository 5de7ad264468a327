// Typefaces and pictures that are written into a page are most of its text, and nobody reads them. Whoever works on a page takes
// them out first, and puts them back at the end.

export interface LightPage {
  text: string;
  putBack(text: string): string;
}

export function lightPage(html: string): LightPage {
  const taken: string[] = [];
  let text = '';
  let from = 0;
  for (let at = html.indexOf(DATA); at >= 0; at = html.indexOf(DATA, from)) {
    const start = at + DATA.length;
    const end = Math.min(
      ...ENDS.map((sign) => html.indexOf(sign, start)).map((end) => (end < 0 ? html.length : end)),
    );
    text += `${html.slice(from, start)}lx-taken-${taken.push(html.slice(start, end)) - 1}.`;
    from = end;
  }
  return {
    text: text + html.slice(from),
    putBack: (made) => made.replace(/lx-taken-(\d+)\./g, (all, at) => taken[at] ?? all),
  };
}

const DATA = ';base64,';
const ENDS = [')', '"', "'"];
