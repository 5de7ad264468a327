// A paper as questions are held against it: what it says, a thing a line, with all that belongs to each line.

import { fold } from '#shared/text/fold.ts';
import { columnLabelOf } from '../documents/columns.ts';
import { saidDateOrder } from '../documents/dates.ts';
import { parseMrz } from '../documents/machine-zone.ts';
import { moneyOn } from '../documents/money.ts';
import { saidLines } from '../documents/said-lines.ts';
import type { DateOrder, DocRecord, MrzReading } from '../records/doc-record.ts';
import { straight } from './question.ts';

export interface PaperLine {
  text: string;
  folded: string;
  /** Of a list, all of its row, folded. */
  row?: string;
  page: number;
}

export interface Paper {
  rec: DocRecord;
  lines: readonly PaperLine[];
  /** Its name and what stands at its top, folded. */
  head: string;
  /** All of it that isn't in a list, folded. */
  around: string;
  order: DateOrder;
  mrz: MrzReading | null;
}

const MOST_LINES = 400;
const HEAD_LINES = 4;
const ORDER_CHARS = 4000;
const MAIL_HEAD = /^(?:to|cc|bcc|date|content-\S+|mime-version|message-id|received|reply-to|an|datum):/i;
/** Nothing but a value, whose label stands above it. */
const BARE = /^[^\p{L}]*\d[^\p{L}]*$|^(?=\S*\d)[\p{Lu}\d][\p{Lu}\d /.-]*$|^\S+@\S+$/u;

/** Above a value that stands alone, or at the same place in a block of labels. */
function labelOf(lines: readonly string[], at: number): number {
  const isAlone = !BARE.test(lines[at - 1] ?? '') && !BARE.test(lines[at + 1] ?? '');
  if (!isAlone) return columnLabelOf(lines, at);
  const above = lines[at - 1] ?? '';
  return /^[^\d:：]{2,48}[:：]?$/.test(above) ? at - 1 : -1;
}

/** `rec.text` is laid out: cells stand apart by tabs or wide gaps. `usual` is how most of a person's papers write their days. */
export function readPaper(rec: DocRecord, year: number, usual: DateOrder = 'dmy'): Paper {
  const isList = /\.[ct]sv$/i.test(rec.name);
  const said = rec.text
    .normalize('NFC')
    .split('\f')
    .flatMap((page, at) =>
      saidLines(page.replace(/\r\n?|[\v\u2028\u2029]/g, '\n'), isList)
        .filter(({ text }) => text.trim())
        .map(({ text, row }) => ({ text: text.trim(), row, page: at + 1 })),
    )
    .slice(0, MOST_LINES);
  const plain = said.map(({ text }) => text);
  const lines = said.map(({ text, row, page }, at): PaperLine => {
    const label = !row && BARE.test(text) ? labelOf(plain, at) : -1;
    const full = label < 0 ? text : `${plain[label]!.replace(/\s*[:：]$/, '')}: ${text}`;
    return { text: full, folded: straight(fold(full)), page, ...(row && { row: straight(fold(row)) }) };
  });
  const own = lines.filter(({ text, row }) => !row && !MAIL_HEAD.test(text)).slice(0, HEAD_LINES);
  // A sentence or a sum is no title.
  const titles = own.filter(
    ({ text }) => text.length < 90 && !/[,.!?]$/.test(text) && moneyOn(text).length === 0,
  );
  const name = straight(
    fold(
      rec.name
        .normalize('NFC')
        .replace(/\.[^.]{1,5}$/, '')
        .replace(/[_.-]+/g, ' '),
    ),
  );
  return {
    rec,
    lines,
    head: [name, ...titles.map(({ folded }) => folded)].join('\n'),
    around: [name, ...lines.filter(({ row }) => !row).map(({ folded }) => folded)].join('\n'),
    order: saidDateOrder(rec.text.slice(0, ORDER_CHARS)) ?? usual,
    mrz: zoneOf(plain, year),
  };
}

/** A run of characters as long as the checked part of a zone's line. */
const ZONE_RUN = /\S{28}/;

function zoneOf(lines: readonly string[], year: number): MrzReading | null {
  const isZone = (text: string): boolean => text.includes('<') && ZONE_RUN.test(text);
  const first = lines.findIndex(isZone);
  if (first < 0) return null;
  // Recognition may have joined the zone with other text: its pieces get lines of their own.
  const apart = () => lines.flatMap((line) => (isZone(line) ? line.split(/\s+/).filter(isZone) : [line]));
  const zone = parseMrz(lines, year) ?? parseMrz(apart(), year);
  return zone && { ...zone, line: first };
}
