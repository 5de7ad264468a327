// An invoice names two parties, and each has a tax code, an address and a bank. Which is whose, the headings tell under
// which they stand, one below the other or side by side.

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';
import { allMatches, squash } from '../value-forms.ts';
import { isCompanyLine } from './company-lines.ts';

export type Block = 'seller' | 'buyer';

/** A line of a document as the readers of fields see it. */
export interface FieldLine {
  text: string;
  block?: Block;
  /** The seller's column stands beside the buyer's. */
  split?: boolean;
}

/** What makes one of these words part of a field's label. */
const NO_HEADING = '(?!\\s{0,3}(?:no|number|id|code|account|service|since|copy|ref)(?!\\p{L})|\\s{0,3}#)';
const heading = (phrases: string): RegExp => new RegExp(phraseRe(phrases.split('|')).source + NO_HEADING, 'gu');

export const SELLER_HEAD = heading(
  'seller|sold by|vendor|supplier|bill from|billed by|issued by|from|remit to|đơn vị bán hàng|đơn vị bán|người bán hàng|người bán|bên bán|tên người bán|tên đơn vị bán',
);
export const BUYER_HEAD = heading(
  'buyer|bill to|billed to|sold to|ship to|invoice to|invoiced to|customer|client|purchaser|đơn vị mua hàng|đơn vị mua|người mua hàng|người mua|họ tên người mua hàng|họ tên người mua|bên mua|khách hàng|tên khách hàng',
);
export const BLOCK_END = phraseRe(
  'item|items|description|qty|quantity|line items|services rendered|subtotal|total|payment instructions|terms|stt|tên hàng hóa|tên hàng hoá|cộng tiền hàng|tổng cộng'.split(
    '|',
  ),
);

const MOST_LETTERHEAD = 5;

/** The lines, each with the block of the party that it belongs to. */
export function markBlocks(lines: readonly FieldLine[]): FieldLine[] {
  const heads = lines.map(({ text }) => {
    const folded = fold(text);
    return {
      seller: startsLine(folded, SELLER_HEAD),
      buyer: startsLine(folded, BUYER_HEAD),
      end: allMatches(folded.slice(0, 80), BLOCK_END).some(({ start }) => start <= 3),
    };
  });
  const letterhead = letterheadOf(lines, heads);
  if (letterhead >= 0) heads[letterhead]!.seller = true;

  let block: Block | undefined;
  let split = false;
  return lines.map((line, at) => {
    const { seller, buyer, end } = heads[at]!;
    if (seller || buyer) {
      split = seller && buyer;
      block = split ? undefined : seller ? 'seller' : 'buyer';
    } else if (end) {
      split = false;
      block = undefined;
    }
    return { text: line.text, ...(block && { block }), ...(split && { split }) };
  });
}

/** Sellers often stand at the head of the page without a heading. */
function letterheadOf(
  lines: readonly FieldLine[],
  heads: readonly { seller: boolean; buyer: boolean }[],
): number {
  const buyer = heads.findIndex((head) => head.buyer);
  if (buyer <= 0 || heads.slice(0, buyer + 1).some(({ seller }) => seller)) return -1;
  return lines.slice(0, Math.min(buyer, MOST_LETTERHEAD)).findIndex(({ text }) => isCompanyLine(squash(text)));
}

/** At its beginning, or at that of a second column. */
function startsLine(folded: string, pattern: RegExp): boolean {
  return allMatches(folded, pattern).some(
    ({ start }) => start <= 3 || /^\s{3}$/.test(folded.slice(start - 3, start)),
  );
}
