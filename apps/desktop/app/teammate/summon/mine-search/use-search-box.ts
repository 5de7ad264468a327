// The text in the box, and what follows from each change of it: who is to get the file, and what is searched for.
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { useStore } from '../../../core/store.ts';
import { drafts, setDraft } from '../../thread/composer/drafts.ts';
import { typedSend } from '../../thread/sending/typed-send.ts';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import type { SearchCapture } from '../learning/search-capture.ts';
import { type SpellChoices, useSpellChoice } from '../notes/spell.tsx';
import type { ShownMine } from '../session/settle-answer.ts';
import { useMineSearch } from '../session/use-mine-search.ts';
import type { PickerData, PickerPerson } from './picker-data.ts';
import { usePickerData } from './use-picker-data.ts';

export interface SearchBox {
  text: string;
  /** Also for a text that the person hasn't typed. */
  setText(text: string): void;
  query: string;
  /** Null while nothing is known for the text. */
  answer: ShownMine | null;
  spell: SpellChoices;
  expand(more: boolean): void;
  /** Whom the text names, as long as they can receive. */
  person: PickerPerson | null;
  /** The name as it was typed. */
  named: string | null;
  picker: PickerData | null;
  /** Reads the people. */
  wantPicker(): void;
}

const NOBODY: readonly PickerPerson[] = [];
const log = createLogger('TeammateMine');

export function useSearchBox(env: ThreadEnv, canSend: boolean, capture: SearchCapture): SearchBox {
  const { host } = env;
  const { key } = env.th;
  const text = useStore(drafts, (all) => all[key] ?? '');
  const [want, setWant] = useState(false);
  const picker = usePickerData(env, want);
  const people = useMemo(
    () => (picker ? [...picker.people, ...picker.firms.map(({ person }) => person)] : NOBODY),
    [picker],
  );
  const again = useRef(() => {});
  const spell = useSpellChoice(() => again.current());
  const { mine, isFailed, search, expand } = useMineSearch(host, spell.opts, (code, len) =>
    log.warn('[mine-search] failed', { code, len }),
  );
  const read = useMemo(() => readBox(text, canSend, people), [text, canSend, people]);
  const { query } = read;
  again.current = () => search(query);

  const setText = useCallback(
    (next: string): void => {
      setDraft(key, next);
      capture.typed();
      const { query: words, isNaming } = readBox(next, canSend, people);
      if (isNaming) setWant(true);
      search(words, { typed: true });
      if (!words) capture.end('cleared');
    },
    [capture, canSend, people, search, key],
  );
  // What was typed before a reload, or in another place, is looked for at once.
  const first = useRef(query);
  useEffect(() => {
    if (first.current) search(first.current);
  }, [search]);
  useEffect(() => () => capture.end('closed'), [capture]);

  return {
    text,
    setText,
    query,
    // A failure says nothing of a text whose answer is there.
    answer: isFailed && mine?.q !== query ? null : mine,
    spell,
    expand,
    person: read.person,
    named: read.typed,
    picker,
    wantPicker: useCallback(() => setWant(true), []),
  };
}

/** What of the text is searched for, and who it is for. */
export function readBox(text: string, canSend: boolean, people: readonly PickerPerson[]) {
  const { query, typed, person } = canSend
    ? typedSend(text, people)
    : { query: text, typed: null, person: null };
  return { query: searchable(typed === null ? text : query), isNaming: typed !== null, typed, person };
}

function searchable(words: string): string {
  return words.replace(/\s+/g, ' ').trim();
}
