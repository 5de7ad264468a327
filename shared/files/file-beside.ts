/** Whether an address leads to a file that lies near the one it stands in: "Plan.docx", "../Costs/May.xlsx". */
export function isFileBeside(address: string): boolean {
  return /^[^:/\\#?][^:\\]*$/.test(address);
}
