// The addresses in a file of any kind: a list, a table, address cards, web pages, or mails with names and addresses in angle
// brackets.
import { ADDRESS_MAX, piecesOf, withoutMarks } from '../../invites.ts';

/** An apostrophe between letters belongs to the address: "pat.o'brien@example.com". */
const AROUND_ADDRESSES =
  /[\s\u200b\ufeff,;、，；<>()[\]{}"`“”„«»]+|[|/](?=[^\s@|/]+@)|(?<![\p{L}\p{N}])'|'(?![\p{L}\p{N}])/u;
const ADDRESS = /^.+@.+\..+$/;

/** Each once, in their order. */
export function emailsInText(text: string): string[] {
  const pieces = text.split(AROUND_ADDRESSES).map(bare);
  return [...new Set(pieces.filter((piece) => piece.length <= ADDRESS_MAX && ADDRESS.test(piece)))];
}

/** Without what it says of the address: "mailto:ada@x.test?subject=Hello", "EMAIL;TYPE=INTERNET:ada@x.test". */
function bare(piece: string): string {
  const address = withoutMarks(piece.split('?', 1)[0]!);
  return address.slice(address.lastIndexOf(':') + 1);
}

/** What stands in the field comes first. */
export function withEmails(field: string, found: readonly string[]): string {
  return [...new Set([...piecesOf(field), ...found])].join(', ');
}
