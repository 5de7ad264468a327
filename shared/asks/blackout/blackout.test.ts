/*
 * Checks the steps from a page's text to the bars over it: which numbers in lines of text count as
 * private, how loose pieces of PDF text become lines with a box for each character, and which
 * rectangles cover a span of such a line. The size read from a JPEG's header is tested beside
 * them. The steps are tested apart: the search gets plain lines without boxes, and the geometry
 * gets made-up pieces whose widths are easy to reckon by hand.
 */
import { expect, test } from 'vitest';
import { findHideable, occurrences } from './find-hideable.ts';
import { jpegInfo } from './jpeg-info.ts';
import { type PdfTextItem, pageLines, runOf, spanRects } from './page-lines.ts';

/** The lines stand below each other; what is hidden is given as "kind value". */
test.each<[lines: string, hidden: string[]]>([
  ['SSN: 219-09-7777', ['ssn 219-09-7777']],
  ['219-09-7777', ['ssn 219-09-7777']],
  ['Order no. 219-09-7777', []],
  ['Order no. 5, SSN 219-09-7777', ['ssn 219-09-7777']],
  ['Social Security number (employee) # 219097777', ['ssn 219097777']],
  ['Social Security office 219097777', []],
  ['Social Security number:\n219097777', ['ssn 219097777']],
  ['ITIN 912-70-1234', ['itin 912-70-1234']],
  ['Employer identification number (EIN): 12-3456789', ['ein 12-3456789']],
  ['Part 12-3456789', []],
  ['Routing number 021000021   Account number 000123456789', ['routing 021000021', 'account 000123456789']],
  ['Card 4539 1488 0343 6467 09/27', ['card 4539 1488 0343 6467']],
  ['4539148803436467', []],
  ['Tracking 4539 1488 0343 6467', []],
  ['Pay to DE89 3704 0044 0532 0130 00 now', ['iban DE89 3704 0044 0532 0130 00']],
  ['Account number: 1,234,567.00', []],
  ['Account number: ****123456', []],
  ['Số tài khoản: 0071000123456', ['account 0071000123456']],
  ['SSN 2 1 9 - 0 9 - 7 7 7 7', ['ssn 2 1 9 - 0 9 - 7 7 7 7']],
  ['Routing 0 2 1 0 0 0 0 2 1', ['routing 0 2 1 0 0 0 0 2 1']],
  ['Account no, routing 0 2 1 0 0 0 0 2 2', ['account 0 2 1 0 0 0 0 2 2']],
  ['S S N : 2 1 9 - 0 9 - 7 7 7 7', ['ssn 2 1 9 - 0 9 - 7 7 7 7']],
  [
    'Name   Routing number   Account\nAnn   021000021   000123456789\nBo   011401533   5500123456',
    ['routing 021000021', 'account 000123456789', 'routing 011401533', 'account 5500123456'],
  ],
  ['Item   Amount   Order\nBoats   1,204,500.00   20240117', []],
  ['D. Juan, con DNI 12.345.678-Z, tel. 612345678', ['citizen 12.345.678-Z']],
  ['Juan Pérez, 12345678Z', ['citizen 12345678Z']],
  ['乙方：张三 11010519491231002X', ['citizen 11010519491231002X']],
  ['CPF 529.982.247-25\nPedido 52998224725', ['citizen 529.982.247-25', 'citizen 52998224725']],
  ['T.C. Kimlik No:\n10000000146', ['citizen 10000000146']],
  ['NI number: QQ 12 34 56 C, since 12.03.2024', ['citizen QQ 12 34 56 C']],
  ['Sozialversicherungsnummer 12 150780 J 009', ['citizen 12 150780 J 009']],
  ['RG 12.345.678-9, SIN: 046 454 286', ['citizen 12.345.678-9', 'citizen 046 454 286']],
  ['CURP: GOMC800403MDFNRR07', ['citizen GOMC800403MDFNRR07']],
  ['CMND: 012345678, CCCD số 001099012345', ['citizen 012345678', 'citizen 001099012345']],
  ['Pedido 10000000147, 12345678A', []],
  ["Employer's ID number 12-3456789", ['ein 12-3456789']],
  ['Reisepass Nr. C3JP1H05N, carte d’identité n° X4RTBPFW4', ['passport C3JP1H05N', 'citizen X4RTBPFW4']],
  [
    'паспорт серия 45 08 № 123456, 香港身份證號碼 A123456(3)',
    ['passport 45 08 № 123456', 'citizen A123456(3)'],
  ],
  ['U12482915 numaralı pasaport', ['passport U12482915']],
  ['Prosimy nie czekać 14 dni, tel. 221234567', []],
  ['Nr rachunku 61 1090 1014 0000 0712 1981 2874', ['account 61 1090 1014 0000 0712 1981 2874']],
  ['Date of birth: 03/04/1980\n03/04/1980', ['dob 03/04/1980']],
  [
    'Account number 000123456789\nsee 0001-2345-6789, not 90001234567890',
    ['account 000123456789', 'account 0001-2345-6789'],
  ],
  ['NINO AB482910D, NI no. QQ 12 34 56 C', ['citizen AB482910D', 'citizen QQ 12 34 56 C']],
  ['National Insurance: JG 10 37 59 A', ['citizen JG 10 37 59 A']],
  ['UTR 4829157730', ['citizen 4829157730']],
  ['PPS number 4829157TA', ['citizen 4829157TA']],
  ['AHV-Nr. 756.4829.1577.36', ['citizen 756.4829.1577.36']],
  ['N° AVS : 756.4829.1577.36', ['citizen 756.4829.1577.36']],
  ['SVNR 4829 140385', ['citizen 4829 140385']],
  ['Rijksregisternummer 85.03.14-482.91', ['citizen 85.03.14-482.91']],
  ['N° de registre national 85031448291', ['citizen 85031448291']],
  ['IdNr. 48 291 577 306', ['citizen 48 291 577 306']],
  ['CPR-nummer 140385-4829', ['citizen 140385-4829']],
  ['Henkilötunnus: 140385-482T', ['citizen 140385-482T']],
  ['Rodné číslo 855314/4829', ['citizen 855314/4829']],
  ['CNP 2850314482915', ['citizen 2850314482915']],
  ['ΑΜΚΑ: 14038548291', ['citizen 14038548291']],
  ['Fødselsnummer 14038548291', ['citizen 14038548291']],
  ['РНОКПП 4829157730', ['citizen 4829157730']],
  ['TAJ: 482 915 773', ['citizen 482 915 773']],
  ['Nº Seguridad Social 28/48291577/30', ['citizen 28/48291577/30']],
  ['基礎年金番号 4829-157730', ['citizen 4829-157730']],
  ['JMBG 1403985482915', ['citizen 1403985482915']],
  ['Nino: 07700 900123, Taj 020 7946 0123', []],
  ['CPR course: 555-0142-77, Sécurité sociale : 01 84 90 36 46', []],
  ['USt-IdNr. DE482915773, Steuernummer 48/291/57730', []],
  ['ИНН 4829157730, ΑΦΜ 482915773, RFC ABC850314AB1', []],
  ['PPS 20240117, AHV 031 322 90 11', []],
])('in "%s" are hidden %j', (lines, hidden) => {
  // Each text line becomes a line of its own on page 1, so a label can stand above its number.
  // Many rows come in pairs that differ in one thing: the same nine digits are hidden after "SSN"
  // but not after "Order no.". Check digits matter too: with the weights 3, 7, 1 the routing
  // number 021000021 sums to 30, a multiple of ten, while 021000022 gives 31 and is expected as an
  // account. A value found once beside its label is also expected where it stands again without
  // one, as with the second CPF.
  const { spans } = findHideable(lines.split('\n').map((text) => ({ text, page: 1 })));
  // The order counts as well: a span that is missing, extra or out of place fails the row.
  expect(spans.map(({ kind, value }) => `${kind} ${value}`)).toEqual(hidden);
});

test('a search that left something out says where', () => {
  // The second line has 4,015 characters. Its number isn't found, and `unread` must name the line
  // by its index, which counts from zero, so that the gap doesn't go unnoticed.
  const { spans, unread } = findHideable([
    { text: 'SSN 219-09-7777' },
    { text: `${' '.repeat(4000)}SSN 219-09-7777` },
  ]);
  expect([spans.length, unread]).toEqual([1, [1]]);
  // Five digits give no occurrence, even where they are the whole line.
  expect(occurrences([{ text: '12345' }], '12345')).toEqual([]);
});

/**
 * A piece of upright text in size 10 that starts at x on the baseline y. Each UTF-16 unit is 5
 * wide, so edges can be reckoned: "to" at 12 ends at 22. `more` replaces any of these fields.
 */
const item = (str: string, x: number, y: number, more: Partial<PdfTextItem> = {}): PdfTextItem => ({
  str,
  transform: [10, 0, 0, 10, x, y],
  width: str.length * 5,
  height: 10,
  ...more,
});

test('pieces of text become lines, with spaces where the page has gaps', () => {
  // "to" ends at 22, just where "gether" begins, and they join although their baselines are 3
  // apart. The gap from 52 to 54 becomes one space, that from 79 to 120 three. In a PDF y grows
  // upwards, so "below" at 80 comes after the line at 100 although it is given first. The blank
  // piece and the one with a place that is no number leave no line.
  const lines = pageLines(3, [
    item('below', 0, 80),
    item('to', 12, 103),
    item('gether', 22, 100),
    item('apart', 54, 100),
    item('far', 120, 100),
    item('turned', 0, 50, { transform: [0, 10, -10, 0, 0, 50] }),
    item('  ', 0, 20),
    item('lost', 0, 20, { transform: [10, 0, 0, 10, Number.NaN, 0] }),
  ]);
  expect(lines.map(({ text }) => text)).toEqual(['together apart   far', 'below', 'turned']);
  // Text and boxes share their indexes; a span found in the text can only be covered in the right
  // place while this holds.
  expect(lines.every(({ text, boxes, page }) => boxes.length === text.length && page === 3)).toBe(true);
  // Index 8 is the space put in after "together". Nothing on the page belongs to it, so it has
  // null instead of a box.
  expect(lines[0]!.boxes[8]).toBeNull();
  // The box reaches from 3 below the baseline to 10 above it, which leaves room for letters that
  // hang down.
  expect(lines[0]!.boxes[9]).toEqual({ x0: 54, y0: 97, x1: 59, y1: 110 });
  // The characters of a turned piece share one box, so hiding a part of it covers the whole piece.
  expect(new Set(lines[2]!.boxes.map((box) => JSON.stringify(box))).size).toBe(1);
});

test('letters with marks of their own become one, and keep their place', () => {
  // Six units of 5 each come in, and four characters go out. The "o" and its two marks take up 5
  // to 20, the space follows, and the "7" still starts at 25.
  const [line] = pageLines(1, [item('So\u0302\u0301 7', 0, 0)]);
  expect(line!.text).toBe('Số 7');
  expect(line!.boxes).toHaveLength(4);
  expect([line!.boxes[1]!.x0, line!.boxes[1]!.x1, line!.boxes[3]!.x0]).toEqual([5, 20, 25]);
});

test('a measure gives characters their widths, unless it makes no sense', () => {
  // Gives the right edge of each character's box.
  const places = (measure: () => number[]) =>
    pageLines(1, [item('iW', 0, 0)], measure)[0]!.boxes.map((box) => box!.x1);
  // The measured widths count only in proportion: 1 and 3 share the piece's width of 10 as 2.5 and
  // 7.5.
  expect(places(() => [1, 3])).toEqual([2.5, 10]);
  // Too few widths, a sum of zero, NaN or a negative width: the characters then share the width
  // evenly.
  for (const wrong of [[1], [0, 0], [Number.NaN, 1], [-1, 2]]) expect(places(() => wrong)).toEqual([5, 10]);
  // A piece that claims no width still needs a box, here 6 for each of four characters in size 10.
  expect(runOf(item('abcd', 0, 0, { width: 0 }))!.bbox.x1).toBe(24);
});

test('a bar is a little larger than what it covers, and none lies over inserted spaces', () => {
  const [line] = pageLines(1, [item('ab', 0, 0), item('cd', 60, 0)]);
  const [bar] = spanRects(line!, 0, 2);
  // The letters reach from 0 to 10, and the bar goes 2.28 further on both sides. Rounding keeps
  // floating-point remainders out of the comparison.
  expect([bar!.x0, bar!.x1].map((x) => Number(x.toFixed(2)))).toEqual([-2.28, 12.28]);
  expect([bar!.y0, bar!.y1].map((y) => Number(y.toFixed(2)))).toEqual([-6.3, 13.3]);
  // Indexes 2 to 4 are spaces put in for the gap; without boxes there is nothing to cover.
  expect(spanRects(line!, 2, 5)).toEqual([]);
});

// The expected values are width, height and number of components, whereas a JPEG's frame header
// names the height first. Null stands for what can't be read as a usable picture.
test.each<[name: string, hex: string, info: unknown]>([
  ['a table before the frame', 'ffd8 ffc4 0004 0000 ffc0 0011 08 0010 0020 03 000000000000000000', [32, 16, 3]],
  ['inks of a printer', 'ffd8 ffff c2 0014 08 0001 0002 04 000000000000000000000000', [2, 1, 4]],
  ['two colours', 'ffd8 ffc0 000e 08 0010 0020 02 000000000000', null],
  ['a scan before the frame', 'ffd8 ffda 0004 0000 ffc0 0011 08 0010 0020 03', null],
  ['a segment beyond the end', 'ffd8 ffe0 ffff 0000', null],
  ['no picture', '89504e47', null],
])('the size of a JPEG is read: %s', (_, hex, info) => {
  // The spaces only make the bytes easier to read. They must go first, since Buffer stops decoding
  // hex at the first character that isn't a hex digit.
  const found = jpegInfo(Uint8Array.from(Buffer.from(hex.replaceAll(' ', ''), 'hex')));
  expect(found && [found.width, found.height, found.components]).toEqual(info);
});
