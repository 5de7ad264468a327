// Puts a character into the text that the keyboard doesn't have.
import { type ReactNode, useState } from 'react';
import { QuietDialog, quietInputClass } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { type NamedCharacter, searchChars } from '../../../editor/aids/character-search.ts';
import { useKeyboardReturn } from '../../../editor/view/keyboard-return.ts';
import { CHARACTERS, nameOf } from './characters.ts';
import './characters-dialog.css';

/**
 * `onPick` gets the bare character without its name. The dialog doesn't call `onClose` after a
 * pick, so whether it stays open is up to the caller.
 */
export interface CharactersDialogProps {
  t: Translate;
  onPick(character: string): void;
  onClose(): void;
}

export function CharactersDialog({ t, onPick, onClose }: CharactersDialogProps): ReactNode {
  const [query, setQuery] = useState('');
  // The group is kept apart from the query, so emptying the search field shows the same group as
  // before. The first group, punctuation, is the one shown on opening.
  const [group, setGroup] = useState(CHARACTERS[0]!);
  useKeyboardReturn();
  // A query of spaces alone counts as none, and the tabs and the chosen group stay.
  const isFinding = query.trim() !== '';
  const shown = isFinding ? searchChars(CHARACTERS, query) : group.chars;
  return (
    <QuietDialog title={t('characters.title')} width={520} onClose={onClose} testId="characters-dialog">
      <input
        className={quietInputClass}
        data-autofocus=""
        type="text"
        autoComplete="off"
        spellCheck={false}
        aria-label={t('characters.search')}
        placeholder={t('characters.search')}
        value={query}
        onChange={(event) => setQuery(event.target.value)}
        onKeyDown={(event) => {
          // Enter takes the first hit. While an input method is composing, Enter belongs to it and
          // confirms the text, so it must not pick. Without a query nothing is picked either,
          // though `shown` then holds the whole group.
          if (event.key !== 'Enter' || event.nativeEvent.isComposing || !isFinding || !shown[0]) return;
          event.preventDefault();
          onPick(shown[0][0]);
        }}
      />
      {!isFinding && (
        <div className="chd-groups" role="tablist">
          {CHARACTERS.map((one) => (
            <button
              key={one.name}
              type="button"
              role="tab"
              aria-selected={one === group}
              onClick={() => setGroup(one)}
            >
              {t(`characters.group.${one.name}`)}
            </button>
          ))}
        </div>
      )}
      <div className="chd-grid" dir="ltr">
        {shown.map((character) => (
          <Character key={character[0]} character={character} onPick={onPick} />
        ))}
      </div>
      {!shown.length && <p className="chd-none">{t('characters.none')}</p>}
    </QuietDialog>
  );
}

/** White space has nothing to show but its name. */
const BLANK = /^[\s\u200b]$/;

/**
 * The button's face may be a sign that stands in for white space, so the pick passes on `text` and
 * not what is displayed.
 */
function Character(props: { character: NamedCharacter; onPick(character: string): void }): ReactNode {
  const { character, onPick } = props;
  const [text] = character;
  const name = nameOf(character);
  return (
    <button type="button" title={name} aria-label={name} onClick={() => onPick(text)}>
      {BLANK.test(text) ? '␣' : text}
    </button>
  );
}
