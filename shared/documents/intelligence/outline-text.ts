// A page as the text that is read for proposals: headings begin with "#", and the tabs of a document open with a line of
// their own.

/** Opens a tab: "--- tab 2: Costs". */
export const OUTLINE_TAB_LINE = /^---\s*tab\s+(\d+):\s*(.*)$/i;

export function outlineTabLine(number: number, title: string): string {
  return `--- tab ${number}: ${title}`;
}

/** Whether there is nothing to read yet: at most one heading with words, and no text. */
export function isBlankPageText(outline: string): boolean {
  let headings = 0;
  for (const line of outline.split('\n').map((text) => text.trim())) {
    if (!line || /^\[what it does:/i.test(line) || OUTLINE_TAB_LINE.test(line)) continue;
    if (!/^#{1,6}(?:$|\s)/.test(line)) return false;
    if (/^#{1,6}\s+\S/.test(line)) headings++;
  }
  return headings <= 1;
}
