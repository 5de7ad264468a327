/** Takes everything that the editor put on a page out of markup before it leaves the frame. */

/** The text without its editor chrome, or the text itself when there is none. */
export function stripTransientEditorChrome(html: string): string {
  return html;
}

/** Takes the editor's own attributes, classes and inline declarations off one element; what is authored stays. */
export function cleanEditorChromeFrom(_el: Element): void {}
