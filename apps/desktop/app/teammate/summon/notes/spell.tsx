// A search may repair what was typed. It says so, and the person can have it either way.
import { type ReactNode, useCallback, useRef, useState } from 'react';
import type { MineResult, MineSearchOptions } from '#shared/teammate/records/mine.ts';
import type { Translate } from '../../../core/words/translate.ts';
import './notes.css';
import { Said } from './said.tsx';

/** The text is searched as it was typed, not as `shown`. */
export interface SpellChoice {
  q: string;
  shown: string;
}

export interface SpellChoices {
  choice: SpellChoice | null;
  /** For the search of this text. A choice ends with the text for which it was made. */
  opts(q: string): MineSearchOptions | undefined;
  readAsTyped(q: string, shown: string): void;
  readRepaired(): void;
}

export function useSpellChoice(searchAgain: () => void): SpellChoices {
  const [choice, setChoice] = useState<SpellChoice | null>(null);
  // The search that follows at once reads it before the screen is drawn.
  const now = useRef<SpellChoice | null>(null);
  const again = useRef(searchAgain);
  again.current = searchAgain;

  const choose = useCallback((next: SpellChoice | null): void => {
    now.current = next;
    setChoice(next);
  }, []);
  const opts = useCallback(
    (q: string): MineSearchOptions | undefined => {
      if (now.current?.q === q) return { asTyped: true };
      if (now.current) choose(null);
      return undefined;
    },
    [choose],
  );
  const readAsTyped = useCallback(
    (q: string, shown: string): void => {
      choose({ q, shown });
      again.current();
    },
    [choose],
  );
  const readRepaired = useCallback((): void => {
    choose(null);
    again.current();
  }, [choose]);
  return { choice, opts, readAsTyped, readRepaired };
}

export interface SpellNoteProps extends Pick<SpellChoices, 'choice' | 'readAsTyped' | 'readRepaired'> {
  t: Translate;
  typed: string;
  spell: MineResult['spell'];
}

export function SpellNote({ t, typed, spell, choice, readAsTyped, readRepaired }: SpellNoteProps): ReactNode {
  if (choice?.q === typed) {
    const { shown } = choice;
    return (
      <p className="sm-note" role="status" data-testid="summon-spell">
        <span>
          <Said t={t} text="teammate.spell.typed" gap="typed" words={typed} />
        </span>
        <button type="button" onClick={readRepaired}>
          <Said t={t} text="teammate.spell.showInstead" gap="shown" words={shown} />
        </button>
      </p>
    );
  }
  if (!spell) return null;
  return (
    <p className="sm-note" role="status" data-testid="summon-spell">
      <span>
        <Said t={t} text="teammate.spell.showing" gap="shown" words={spell.shown} />
      </span>
      <button type="button" onClick={() => readAsTyped(typed, spell.shown)}>
        <Said t={t} text="teammate.spell.searchTyped" gap="typed" words={typed} />
      </button>
    </p>
  );
}
