// What a slot of the engine is believed to hold. A wrong belief costs time, never words: the whole prompt is always sent.

type Tokens = readonly number[];

/** Some models can only go back to places that the engine has kept, a little before the end of what it read. */
const CHECKPOINT_LIES_BEFORE = 8;

export class SlotModel {
  #tokens: Tokens = [];
  /** Lengths to which the engine can go back. */
  #places: number[] = [];
  readonly #mostPlaces: number;

  constructor(mostPlaces: number) {
    this.#mostPlaces = mostPlaces;
  }

  get isEmpty(): boolean {
    return this.#tokens.length === 0;
  }

  /** Also that the engine can go back to the end of these tokens. */
  holds(tokens: Tokens): boolean {
    return this.#places.includes(tokens.length) && this.reusable(tokens) === tokens.length;
  }

  /** At most so many tokens won't be read again. */
  reusable(tokens: Tokens): number {
    const most = Math.min(tokens.length, this.#tokens.length);
    let same = 0;
    while (same < most && tokens[same] === this.#tokens[same]) same++;
    return same;
  }

  /** The engine has read a prompt, of which it had `cached` tokens, and written more. */
  learn(prompt: Tokens, cached: number, written: Tokens = []): void {
    const same = Math.min(this.reusable(prompt), cached + CHECKPOINT_LIES_BEFORE);
    this.#places = this.#places.filter((place) => place <= same);
    this.#tokens = written.length > 0 ? [...prompt, ...written] : prompt;
  }

  /** Something will be gone on with from where the slot ends now. */
  keepPlace(): void {
    const end = this.#tokens.length;
    this.#places = [...this.#places.filter((place) => place !== end), end].slice(-this.#mostPlaces);
  }

  restored(tokens: Tokens): void {
    this.#tokens = tokens;
    this.#places = [tokens.length];
  }

  copy(other: SlotModel): void {
    this.#tokens = other.#tokens;
    this.#places = [...other.#places];
  }

  reset(): void {
    this.#tokens = [];
    this.#places = [];
  }
}
