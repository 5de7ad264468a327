/** The reader and writer of workbooks. It is large, and loaded when the first workbook comes. */
export type WorkbookLibrary = typeof import('@e965/xlsx');

export function loadWorkbookLibrary(): Promise<WorkbookLibrary> {
  return import('@e965/xlsx');
}
