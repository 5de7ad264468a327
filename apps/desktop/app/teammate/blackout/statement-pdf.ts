// A small PDF with everything that hides a number: printed lines, a filled form, a page on its side, and a scan.
const LINES = [
  'BT /F1 14 Tf 72 720 Td (Harbor Bank statement for Anna Berg) Tj 0 -24 Td (SSN: 219-09-7777) Tj',
  '0 -24 Td (Account number 000123456789) Tj 0 -24 Td (Balance 1,204.00) Tj ET',
].join(' ');
/**
 * The same nine digits as the SSN in LINES, but with spaces for hyphens and in the middle of a
 * sentence.
 */
const AGAIN =
  'BT /F1 14 Tf 72 720 Td (The number 219 09 7777 stands here without its label, in a line of words.) Tj ET';
/** The page is shown a quarter turn to the right: the text is written upwards. */
const TURNED = 'BT /F1 14 Tf 0 1 -1 0 100 72 Tm (Routing number) Tj 0 1 -1 0 100 190 Tm (021000021) Tj ET';
/**
 * An inline picture of two by two gray pixels, stretched to 400 by 500 points. Nothing on this
 * page shows text.
 */
const SCAN = 'q 400 0 0 500 100 150 cm BI /W 2 /H 2 /CS /G /BPC 8 /F /AHx ID 00ff80ff> EI Q';

/**
 * The strings go between parentheses unescaped, so they must have no backslash or unpaired
 * parenthesis. A `bottom` of 500 gives a box from 500 to 522.
 */
const field = (name: string, label: string, value: string, bottom: number): string =>
  `<</Type/Annot/Subtype/Widget/FT/Tx/F 4/T(${name})/TU(${label})/V(${value})/Rect[72 ${bottom} 300 ${bottom + 22}]/DA(/F1 12 Tf 0 g)>>`;

export function statementPdf(): Uint8Array<ArrayBuffer> {
  const page = (content: number, more = ''): string =>
    `<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Resources<</Font<</F1 3 0 R>>>>/Contents ${content} 0 R${more}>>`;
  const stream = (content: string): string => `<</Length ${content.length}>>stream\n${content}\nendstream`;
  // An object's number is its position plus one, and the references are written out: 3 is the
  // font, 4 to 7 the pages, 8 to 11 their contents, 12 and 13 the fields. An object put in between
  // shifts all that follow.
  const objects = [
    '<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[12 0 R 13 0 R]/NeedAppearances true/DR<</Font<</F1 3 0 R>>>>/DA(/F1 12 Tf 0 g)>>>>',
    '<</Type/Pages/Count 4/Kids[4 0 R 5 0 R 6 0 R 7 0 R]>>',
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    page(8, '/Annots[12 0 R 13 0 R]'),
    page(9),
    page(10, '/Rotate 90'),
    page(11),
    ...[LINES, AGAIN, TURNED, SCAN].map(stream),
    field('form1[0].name[0]', 'Full name', 'ANNA BERG', 500),
    field('form1[0].iban[0]', 'IBAN', 'DE89 3704 0044 0532 0130 00', 460),
  ];
  let file = '%PDF-1.4\n';
  const places = objects.map((object, at) => {
    // Taken before the object is appended. The text is plain ASCII, so length equals bytes: the
    // first object starts at 9, right after the header.
    const place = file.length;
    file += `${at + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const size = objects.length + 1;
  // `file.length` is read before the append takes effect, so it is the offset of `xref` itself.
  file += `xref\n0 ${size}\n0000000000 65535 f \n${places.join('')}trailer<</Size ${size}/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF`;
  return Uint8Array.from(file, (character) => character.charCodeAt(0));
}
