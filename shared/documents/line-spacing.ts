/** How far apart the lines of a document stand: the spacing that a person chooses, and the CSS line height it gives. */
export const DOC_LINE_SPACING_CSS: Readonly<Record<string, string>> = {
  '1': '1.2',
  '1.15': '1.4',
  '1.5': '1.8',
  '2': '2.4',
};
