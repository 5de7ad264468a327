// Signs that a document takes from "Symbol" or "Wingdings". Those fonts keep them at places of their own, where every
// other font has nothing, and many computers have neither: the signs get their common places.

const LETTERS = 'αβχδεφγηιϕκλμνοπθρστυϖωξψζ';
const CAPITALS = 'ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ';

/** From the last byte of a sign's place, in hexadecimal. */
const SYMBOL = new Map([
  ...signs(
    '2d− a3≤ a5∞ a7♣ a8♦ a9♥ aa♠ ab↔ ac← ad↑ ae→ af↓ b0° b1± b3≥ b4× b7• b8÷ b9≠ bb≈ d6√ db⇔ dc⇐ de⇒ e5∑ f2∫',
  ),
  ...[...LETTERS].map((sign, at): [number, string] => [0x61 + at, sign]),
  ...[...CAPITALS].map((sign, at): [number, string] => [0x41 + at, sign]),
]);
const WINGDINGS = new Map(
  signs(
    '21✏ 22✂ 28☎ 2a✉ 45☜ 46☞ 4a☺ 4c☹ 6c● 6e■ 6f□ 71❑ 72❒ 73⬧ 74⧫ 75◆ 76❖ 77⬥ 9e· 9f• a1○ a7▪ a8◻ ab★ ' +
      'd8➢ df← e0→ e1↑ e2↓ e8➔ ef⇦ f0⇨ fb✘ fc✔ fd☒ fe☑',
  ),
);

/** Changes what has been drawn of a document: its styles, which hold the signs of its lists, and its words. */
export function drawSigns(drawn: readonly Node[]): void {
  for (const node of drawn) {
    if (node instanceof HTMLStyleElement) {
      node.textContent = node.textContent.replace(/content: "([^"]*)"([^}]*)/g, (_, sign, rest) => {
        const font = /font-family: *([^;]*)/.exec(rest)?.[1] ?? '';
        return `content: "${withCommonSigns(sign, font, '•')}"${rest}`;
      });
    } else {
      const words = document.createTreeWalker(node, NodeFilter.SHOW_TEXT);
      for (let text = words.nextNode(); text; text = words.nextNode()) {
        const font = text.parentElement?.closest<HTMLElement>('[style*="font-family"]')?.style.fontFamily ?? '';
        const common = withCommonSigns(text.nodeValue!, font);
        if (common !== text.nodeValue) text.nodeValue = common;
      }
    }
  }
}

/** `other` stands for a sign that isn't known here; otherwise it stays. */
export function withCommonSigns(text: string, font: string, other?: string): string {
  const isWingdings = /wingdings/i.test(font);
  const known = isWingdings ? WINGDINGS : SYMBOL;
  const isOfSigns = isWingdings || /^["']?symbol\b/i.test(font);
  // Some programs write only the last byte. A "\9" is a tab in the language of styles.
  const own = isOfSigns ? /\\\w+|[\uf020-\uf0ff]|[!-\u00ff]/g : /[\uf020-\uf0ff]/g;
  return text.replace(own, (sign) => {
    if (sign.length > 1) return sign;
    const code = sign.charCodeAt(0);
    return known.get(code & 0xff) ?? (code > 0xff ? (other ?? sign) : sign);
  });
}

function signs(list: string): [number, string][] {
  return list.split(' ').map((entry) => [Number.parseInt(entry.slice(0, 2), 16), entry.slice(2)]);
}
