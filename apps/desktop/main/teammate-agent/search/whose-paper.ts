// Whose paper is wanted, and whose a file is: Anna's passport lies beside Ben's, and only one of them was asked for.
import { askedNames } from '#shared/asks/documents/holders/asked-names.ts';
import { nearWord, sameName, sameWord, whoseDoc } from '#shared/asks/documents/holders/owner.ts';
import { personTokens } from '#shared/asks/documents/holders/person-tokens.ts';
import { idOwner } from '#shared/asks/fields/party.ts';
import { readKin } from '#shared/asks/reader/people/kin.ts';
import type { UnderstoodAsk } from './understood-ask.ts';

/** The two people of an ask, by the names that they go by. */
export interface AskPeople {
  asker: string;
  asked: string;
}

export type Whose = 'mine' | 'other' | 'unknown';

export interface Wanted {
  /** "self" is the asker, "relation" somebody of a family. */
  who: 'self' | 'asked' | 'named' | 'relation' | 'nobody';
  /**
   * A full name, or one word of it, for each person. Where nobody is named, it is the asker's or the asked person's own
   * paper, if any; a relation's is neither's.
   */
  names: string[];
}

/** `holders` are those of the papers that were found: a word of the ask that is one of their names means that person. */
export function wantedPerson(
  ask: Pick<UnderstoodAsk, 'text' | 'words' | 'people' | 'families' | 'owner'>,
  holders: readonly (readonly string[])[],
  people: AskPeople | undefined,
): Wanted {
  const known = new Set(holders.flat());
  const ofPapers = new Set(ask.families.flatMap(({ words }) => words));
  // "Bens Pass" is Ben's.
  const said = ask.words
    .map((word) => (!known.has(word) && word.endsWith('s') ? word.slice(0, -1) : word))
    .filter((word) => known.has(word) && !ofPapers.has(word));
  const names = [...new Set([...askedNames(ask.text, known), ...said, ...ask.people])];
  const owner = idOwner(ask.text);
  if (names.length === 0 && owner) return { who: 'named', names: [owner] };
  // "Anna Keane" is one person, "Anna and Ben" are two.
  const isOne = names.length > 1 && holders.some((holder) => names.every((name) => holder.includes(name)));
  if (names.length > 0) return { who: 'named', names: isOne ? [names.join(' ')] : names };
  const both = people ? [people.asker, people.asked] : [];
  if (readKin(ask.text.normalize('NFC')).length > 0) return { who: 'relation', names: both };
  if (!people || !ask.owner) return { who: 'nobody', names: both };
  return ask.owner === 'asker'
    ? { who: 'self', names: [people.asker] }
    : { who: 'asked', names: [people.asked] };
}

/** Whether a paper belongs to the person who is wanted. */
export function whoseIs(holders: readonly (readonly string[])[], { who, names }: Wanted): Whose {
  if (holders.length === 0 || names.length === 0) return 'unknown';
  if (who === 'relation') return whoseDoc(holders, names) === 'mine' ? 'other' : 'unknown';
  if (who !== 'named') return whoseDoc(holders, names);
  const found = names.map((name) => nameOn(holders, personTokens(name) ?? []));
  if (found.includes('mine')) return 'mine';
  return found.includes('unknown') ? 'unknown' : 'other';
}

function nameOn(holders: readonly (readonly string[])[], name: readonly string[]): Whose {
  // People are asked for by one of their names.
  if (name.length < 2) {
    const [called = ''] = name;
    if (holders.some((holder) => holder.some((word) => sameWord(word, called)))) return 'mine';
    // Theo is Theodore, mostly.
    return holders.some((holder) => holder.some((word) => nearWord(word, called))) ? 'unknown' : 'other';
  }
  const matches = holders.map((holder) => sameName(holder, name));
  if (matches.includes('yes')) return 'mine';
  return matches.includes('maybe') ? 'unknown' : 'other';
}
