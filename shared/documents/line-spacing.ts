/** How far apart the lines of a document stand: the spacing that a person chooses, and the CSS line height it gives. */
export const DOC_LINE_SPACING_CSS: Readonly<Record<string, string>> = {
  '1': '1.36',
  '1.15': '1.564',
  '1.5': '2.04',
  '2': '2.72',
};

/** Word counts in the lines that a font has by itself. Those stand further apart than its letters are high. */
export const WORD_LINE = 1.2;
