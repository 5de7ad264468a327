/** What the clipboard held as something was pasted, for a place that gets it later: the browser forgets it at once. */
export interface Pasted {
  /** By their types. */
  texts: Readonly<Record<string, string>>;
  files: readonly File[];
}
