// Signs that an office file takes from "Symbol" or "Wingdings". Those fonts keep them at places of their own, where every other font has
// nothing or a letter, and many computers have neither: the signs get their common places. A dose in μg would read mg otherwise.

const SYMBOL = new Map([
  ...inTurn(
    0x21,
    '!∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼',
  ),
  ...inTurn(0xa0, '€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊⟨®©™∑'),
  ...inTurn(0xf1, '⟩∫'),
]);
const WINGDINGS = new Map(
  signs(
    '21✏ 22✂ 28☎ 2a✉ 45☜ 46☞ 4a☺ 4c☹ 6c● 6e■ 6f□ 71❑ 72❒ 73⬧ 74⧫ 75◆ 76❖ 77⬥ 9e· 9f• a1○ a7▪ a8◻ ab★ ' +
      'd8➢ df← e0→ e1↑ e2↓ e8➔ ef⇦ f0⇨ fb✘ fc✔ fd☒ fe☑',
  ),
);
/** From another font of that name, people take their ticks. */
const WINGDINGS_2 = new Map(signs('4f✗ 50✓ 51☒ 52☑ 53☒ 54☒ 96· 97● a3☐'));
const WEBDINGS = new Map(signs('61✓ 63□ 67■ 72✗'));

const FONTS: [name: RegExp, known: ReadonlyMap<number, string>][] = [
  [/^["']?wingdings 2\b/i, WINGDINGS_2],
  [/^["']?wingdings(?! 3)/i, WINGDINGS],
  [/^["']?webdings\b/i, WEBDINGS],
  [/^["']?symbol\b/i, SYMBOL],
];

/** Whether the font has signs in the places of letters. */
export function isFontOfSigns(font: string): boolean {
  return FONTS.some(([name]) => name.test(font));
}

/** `other` stands for a sign that isn't known here; otherwise it stays. */
export function withCommonSigns(text: string, font: string, other?: string): string {
  const known = FONTS.find(([name]) => name.test(font))?.[1];
  // Some programs write only the last byte. A "\9" is a tab in the language of styles.
  const own = known ? /\\\w+|[\uf020-\uf0ff]|[!-\u00ff]/g : /[\uf020-\uf0ff]/g;
  return text.replace(own, (sign) => {
    if (sign.length > 1) return sign;
    const code = sign.charCodeAt(0);
    return (known ?? SYMBOL).get(code & 0xff) ?? (code > 0xff ? (other ?? sign) : sign);
  });
}

function inTurn(first: number, all: string): [number, string][] {
  return [...all].map((sign, at) => [first + at, sign]);
}

/** Each behind the last byte of its place, in hexadecimal. */
function signs(list: string): [number, string][] {
  return list.split(' ').map((entry) => [Number.parseInt(entry.slice(0, 2), 16), entry.slice(2)]);
}
