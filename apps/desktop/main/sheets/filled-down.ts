// A formula that was filled down stands in a workbook once, and the reader works out how it reads in the other cells. It takes "Q1" for a
// cell there, also where that is a text or the name of a sheet: the second row would ask for "Q2". So the digits of such names are other
// signs while it reads.

/** Changes no length, and the given bytes only in a copy. Null where there is nothing to hide. */
export function hideDigitsInQuotes(markup: Uint8Array): Uint8Array | null {
  const given = Buffer.from(markup.buffer, markup.byteOffset, markup.length);
  let changed: Buffer | null = null;
  for (let at = given.indexOf(FILLED); at >= 0; at = given.indexOf(FILLED, at + 1)) {
    const start = given.indexOf('>', at) + 1;
    // The other cells only name it.
    if (!start || given[start - 2] === SLASH) continue;
    const formula = given.toString('latin1', start, Math.max(start, given.indexOf('<', start)));
    const hidden = formula.replace(QUOTED, (text) =>
      text.replace(SIGN_OR_DIGIT, (part) => (part.length > 1 ? part : shifted(part, -SHIFT))),
    );
    if (hidden === formula) continue;
    changed ??= Buffer.from(given);
    changed.write(hidden, start, 'latin1');
  }
  return changed;
}

export function withDigitsBack(formula: string): string {
  return formula.replace(/\p{Cc}/gu, (sign) =>
    sign >= '\x10' && sign <= '\x19' ? shifted(sign, SHIFT) : sign,
  );
}

const FILLED = 't="shared"';
const SLASH = 0x2f;
const QUOTED = /("|&quot;|&#34;|'|&apos;|&#39;)(?:(?!\1)[\s\S])*\1/g;
const SIGN_OR_DIGIT = /&#?\w+;|\d/g;
/** From a digit to a sign that no text has. */
const SHIFT = 0x20;

function shifted(sign: string, by: number): string {
  return String.fromCharCode(sign.charCodeAt(0) + by);
}
