// A PDF with the given lines on each of its pages, 14 points high, from the top left: (72, 72) and 24 points further down each.

export function testPdf(pages: readonly (readonly string[])[]): Uint8Array<ArrayBuffer> {
  const contents = pages.map((lines) => {
    const drawn = lines.map((line) => `(${line.replace(/[()\\]/g, '\\$&')}) Tj 0 -24 Td`);
    return `BT /F 14 Tf 72 720 Td ${drawn.join(' ')} ET`;
  });
  const kids = pages.map((_, at) => `${4 + 2 * at} 0 R`);
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${pages.length}/Kids[${kids.join(' ')}]/MediaBox[0 0 612 792]/Resources<</Font<</F 3 0 R>>>>>>`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
    ...contents.flatMap((content, at) => [
      `<</Type/Page/Parent 2 0 R/Contents ${5 + 2 * at} 0 R>>`,
      `<</Length ${content.length}>>stream\n${content}\nendstream`,
    ]),
  ];
  const body = objects.map((object, at) => `${at + 1} 0 obj\n${object}\nendobj\n`).join('');
  const file = `%PDF-1.4\n${body}trailer<</Size ${objects.length + 1}/Root 1 0 R>>\n%%EOF`;
  return Uint8Array.from(file, (character) => character.charCodeAt(0));
}
