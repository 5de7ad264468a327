/**
 * What a click does, decided from plain facts about it: on a box that is placed on the page, and anywhere while the
 * person is writing. The first rule that fits decides.
 */

export interface BoxClick {
  /** What a click selects under the box's contract. */
  unit?: string;
  onTextInsideBox?: boolean;
  interactive?: boolean;
  /** The box is there for text and holds none. */
  emptyTextBox?: boolean;
  onWordsOfAnotherText?: boolean;
  alreadySelected?: boolean;
}

/** "pass" leaves the click to the ordinary handling. */
export type BoxClickOutcome = 'pass' | 'caret-empty-box' | 'caret-at-words' | 'nothing' | 'select-box';

export function clickOnBox(click: BoxClick): BoxClickOutcome {
  if (click.onTextInsideBox && click.unit !== 'element') return 'pass';
  if (click.interactive) return 'pass';
  if (click.unit === 'element' && click.emptyTextBox) return 'caret-empty-box';
  if (click.unit === 'element' && click.onWordsOfAnotherText) return 'caret-at-words';
  return click.alreadySelected ? 'nothing' : 'select-box';
}

export interface WritingClick {
  /** Where the person is writing: a slide's text box, a block object, or the flowing text of a document. */
  place: string;
  insideBox?: boolean;
  onOtherTextInBox?: boolean;
  onOwnWords?: boolean;
  /** Outside the box, but within the reach of what is being written. */
  inReachOutside?: boolean;
}

/**
 * "native" lets the browser place the caret, "keep-caret" leaves it where it is, "continue" goes on with the other
 * rules of writing, "pass" ends the writing's say.
 */
export type WritingClickOutcome = 'pass' | 'native' | 'keep-caret' | 'continue';

export function clickWhileWriting(click: WritingClick): WritingClickOutcome {
  const { place, insideBox, onOwnWords } = click;
  if (place === 'slide' || place === 'block') {
    if (!insideBox) return 'pass';
    if (place === 'block' && click.onOtherTextInBox) return 'pass';
    return onOwnWords ? 'native' : 'keep-caret';
  }
  if (place !== 'flow') return 'continue';
  if (insideBox) return onOwnWords ? 'native' : 'keep-caret';
  return click.inReachOutside ? 'continue' : 'pass';
}
