// Fields of a CSV file that is safe to open in a spreadsheet program.

/** Quoted where it must be. */
export function csvField(text: string): string {
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/** A text that a spreadsheet program would run as a formula stays a text. A lone dash says that there is nothing, and runs nothing. */
export function neutralizeSpreadsheetFormula(text: string): string {
  return /^(?!-+$)[\s]*[=+\-@]|^[\t\r]/.test(text) ? `'${text}` : text;
}
