// The page that a run of the auto-loop tries out.

/** What the application does for a run on a page that is open in it. */
export interface LoopPage {
  /** Of the page's responses, as `askAnswers` takes it. */
  base: string;
  /** Asks the page in its frame; fails with its own words. */
  ask(op: string, payload?: object): Promise<unknown>;
  openConsole(): void;
  /** Settles when the page is written. */
  createPages(report: string): Promise<{ started: boolean; name?: string; open?(): void }>;
  /** Hears once that the person has left the page, until the function that it answers is called. */
  onLeave(hear: () => void): () => void;
}
