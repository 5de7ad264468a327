/**
 * For each stylesheet that pages with drawings link. A shape's inline style lays its words out as a flex box, in which a bold,
 * found or commented word would be a column of its own. Words that a page itself lays out otherwise, such as a bold title above small
 * print, stay as they are.
 */
export const SHAPE_WORDS_CSS = `
[data-lx-shape-text][style*="text-align"]:not([style*="column"], [style*="flex-start"], [style*="flex-end"]):has(> :is(a, b, code, del, em, font, i, ins, mark, s, small, span, strike, strong, sub, sup, u)) {
  display: block !important;
  align-content: unsafe center;
}
`;
