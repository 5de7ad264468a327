// What is being typed into a cell is no part of the page until it is done with: nobody else sees half a formula, and Escape takes it
// back. The shell is told of it all the same. When the window goes, nobody will be there to end it.

export interface TypedCell {
  tableId: string;
  /** Its place, as the saved page counts rows and cells. */
  r: number;
  c: number;
  rowId?: string;
  /** It lies so many rows below the last one of the table; such a row has no number yet. */
  below?: number;
  /** The cell as it would be if its text were done with; what follows from that is worked out when the page is opened. */
  html: string;
}
