// Where an ask begins to leave something out: "not the scans", "without 2023", "không phải hóa đơn".

import type { AskToken } from '../../records/ask-token.ts';
import { namesFileKind } from '../../request/kinds-of-ask.ts';
import { askSprintOn } from '../ask-sprint.ts';
import { isYearWord, wordSet } from '../ask-words.ts';

/** "Does not open" describes a file; it leaves none out. */
export const NOT_DESCRIBES = wordSet(
  'do does did can could should would will shall must may might have has had am be been being why or whether if',
);
/** Before "may", where it is the month. */
export const MAY_FRAMES = wordSet(
  'in from of since until till before after during last this past next early mid late for by',
);
/** What "not" is said of. */
export const NOT_SAID_OF = wordSet(
  'but and those these ones one anything everything all any something files file photos pictures videos documents stuff just only',
);
export const NOT_STATE =
  /^(?:signed|paid|sent|final|draft|drafts|approved|expired|edited|cropped|filtered|blurry|blurred|dark|old|new|recent|scanned|printed|shared|opened|finished|mine|yours|his|hers|ours|theirs|v\d+)$/u;
/** What "not" leaves out. */
export const NOT_NEXT = wordSet(
  'the a an my our your his her their these those this that any from in on of by with at including ones one for',
);
/** "Not before 2010" */
const BOUNDS = wordSet('before after since until');
/** "Not older than 2010" is a time that is wanted. */
const COMPARED = wordSet('older newer earlier later younger');
/** After these, "no" is what somebody says. */
export const SAYS = wordSet(
  'say says said saying tell told answer answered reply replied wrote voted vote votes means meant oh',
);
/** What a file may have or lack. */
export const NO_THING = wordSet(
  'people faces text sound audio music filter filters watermark watermarks duplicates copies scans signature logo background attachments drafts screenshots',
);

const ALONE = wordSet('without except excluding excl');
const IS_NOT = wordSet('isnt arent wasnt werent');

/** "Trước 2010", "sau năm 2013": alone, the first word is also the last month's. */
export function viBoundAt(tokens: readonly AskToken[], at: number): boolean {
  const word = (step: number): string => tokens[at + step]?.f ?? '';
  return VI_BOUNDS.has(word(0)) && isYearWord(word(word(1) === 'nam' ? 2 : 1));
}

export const VI_BOUNDS = wordSet('truoc sau');

/** How many tokens lead into a part that is left out; 0 where none begins. `picking`: a choice among offered files. */
export function negLead(tokens: readonly AskToken[], at: number, picking = false): 0 | 1 | 2 {
  const word = (step: number): string => tokens[at + step]?.f ?? '';
  const token = tokens[at];
  if (!token) return 0;
  const last = tokens[at - 1];
  const raw = token.raw.toLowerCase();
  const namesKindNext = (): boolean => tokens[at + 1] !== undefined && namesFileKind(tokens[at + 1]!.raw);

  if (ALONE.has(token.f)) return 1;
  // "Isn’t there a boat list?" asks for one.
  if (IS_NOT.has(token.f)) return at > 0 && word(1) !== 'there' ? 1 : 0;
  if ((token.f === 'not' || token.f === 'no') && COMPARED.has(word(1)) && word(2) === 'than') return 0;
  switch (token.f) {
    case 'not': {
      const isMonth = word(-1) === 'may' && MAY_FRAMES.has(word(-2));
      if (NOT_DESCRIBES.has(word(-1)) && !isMonth) return 0;
      if (NOT_NEXT.has(word(1)) || (BOUNDS.has(word(1)) && isYearWord(word(2)))) return 1;
      if (!last) return 0;
      const isLed = picking || last.sep === true || word(-1) === 'but' || NOT_SAID_OF.has(word(-1));
      return isLed || NOT_STATE.test(word(1)) || namesKindNext() ? 1 : 0;
    }
    case 'minus':
      return askSprintOn() && last ? 1 : 0;
    case 'apart':
    case 'aside':
      return askSprintOn() && last && word(1) === 'from' ? 2 : 0;
    case 'is':
    case 'are':
    case 'was':
      return word(1) === 'not' ? 2 : 0;
    case 'other':
      return word(1) === 'than' ? 2 : 0;
    case 'no': {
      if (raw !== 'no' || !last) return 0;
      const isSaid = SAYS.has(word(-1));
      return (last.sep && !isSaid) || NO_THING.has(word(1)) || (!isSaid && namesKindNext()) ? 1 : 0;
    }
    case 'khong':
      if (viBoundAt(tokens, at + 1)) return 1;
      return (raw === 'khong' || raw === 'không') && (word(1) === 'phai' || word(1) === 'co') ? 2 : 0;
    case 'tru':
      return (raw === 'trừ' || raw === 'tru') && last && (last.sep || last.f === 'nhung') ? 1 : 0;
    case 'ngoai':
      return word(1) === 'tru' ? 2 : 0;
    default:
      return 0;
  }
}
