/**
 * What the open drawing looked like after each change, for as long as it is open. The history of the page knows nothing of
 * these: there, "undo" would take back something outside the drawing.
 */
export class DrawingSteps {
  private readonly texts: string[];
  private at = 0;

  constructor(first: string) {
    this.texts = [first];
  }

  /** The drawing with all that can be done again. */
  get last(): string {
    return this.texts.at(-1)!;
  }

  isAt(text: string): boolean {
    return text === this.texts[this.at];
  }

  note(text: string): void {
    if (this.isAt(text)) return;
    this.texts.splice(this.at + 1, this.texts.length, text);
    if (this.texts.length > MOST_STEPS) this.texts.shift();
    this.at = this.texts.length - 1;
  }

  /** The page may spell a step in another way once it is shown again. */
  respell(text: string): void {
    this.texts[this.at] = text;
  }

  /** The drawing one step earlier or later; null when there is none. */
  go(dir: 'undo' | 'redo'): string | null {
    const text = this.texts[this.at + (dir === 'undo' ? -1 : 1)];
    if (text === undefined) return null;
    this.at += dir === 'undo' ? -1 : 1;
    return text;
  }
}

const MOST_STEPS = 100;
