export interface HintPart {
  text: string;
  /** It is drawn as a key of the keyboard. */
  isKey: boolean;
}

/** No text has this character. */
const MARK = '\u0001';

/** Stands for a key while the hint is translated. */
export function markerOf(index: number): string {
  return `${MARK}${index}${MARK}`;
}

export function hintParts(text: string, caps: readonly string[]): HintPart[] {
  // Every second part is the number of a key.
  return text
    .split(MARK)
    .map((part, at) =>
      at % 2 === 1 ? { text: caps[Number(part)] ?? '', isKey: true } : { text: part, isKey: false },
    )
    .filter((part) => part.isKey || part.text !== '');
}
