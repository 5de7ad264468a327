// The keyboard shortcuts, by what they are for.
import type { ReactNode } from 'react';
import { SHORTCUTS } from '#shared/frame/shortcuts.ts';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { useKeyboardReturn } from '../view/keyboard-return.ts';
import './aids.css';

/**
 * The first text of a row is the key of its words and also its key in the list, so it must be
 * unique within its section. The second is split into caps at each plus sign; 'Esc, Tab' has none
 * and is therefore shown as a single cap, as keys pressed in turn and not together.
 */
const SECTIONS: { name: string; rows: [text: string, caps: string][] }[] = [
  {
    name: 'writing',
    rows: [
      ['bold', SHORTCUTS.bold],
      ['italic', SHORTCUTS.italic],
      ['underline', SHORTCUTS.underline],
      ['link', SHORTCUTS.link],
      ['comment', SHORTCUTS.comment],
      ['undo', SHORTCUTS.undo],
      ['redo', SHORTCUTS.redo],
      ['indent', 'Tab'],
      ['outdent', 'Shift+Tab'],
      ['equation', 'Enter'],
      // One after the other.
      ['toButtons', 'Esc, Tab'],
      // The first one only declines them: whoever writes on may want to indent.
      ['toButtonsDeclining', 'Esc, Esc, Tab'],
    ],
  },
  {
    name: 'page',
    rows: [
      ['find', SHORTCUTS.find],
      ['findNext', 'Enter'],
      ['findPrevious', 'Shift+Enter'],
      ['group', SHORTCUTS.group],
      ['ungroup', SHORTCUTS.ungroup],
      ['zoomIn', 'Mod++'],
      ['zoomOut', 'Mod+-'],
      ['zoomReset', 'Mod+0'],
    ],
  },
  {
    name: 'app',
    rows: [
      ['menus', 'Alt+/'],
      ['openFile', SHORTCUTS.openFile],
      ['save', SHORTCUTS.save],
      ['print', SHORTCUTS.print],
      ['shortcuts', '?'],
      ['leave', 'Esc'],
    ],
  },
];

/**
 * Builds the sheet from the table above: each section gets a heading and a list that pairs what a
 * shortcut does with its keys. The keys are worked out while rendering, so the table itself holds
 * no difference between computers.
 */
export function ShortcutsSheet({ onClose }: { onClose(): void }): ReactNode {
  useKeyboardReturn();
  const { t } = useTranslation();
  return (
    <QuietDialog title={t('shortcuts.title')} width={720} testId="shortcuts-sheet" onClose={onClose}>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: in a low window it scrolls, also by keyboard. */}
      <div className="ks-sections" role="group" aria-label={t('shortcuts.title')} tabIndex={0}>
        {SECTIONS.map(({ name, rows }) => (
          <section key={name}>
            <h3>{t(`shortcuts.${name}`)}</h3>
            <dl>
              {rows.map(([text, caps]) => (
                <div key={text} className="ks-row">
                  <dt>{t(`shortcuts.${text}`)}</dt>
                  <dd>
                    <Caps caps={capsFor(caps)} />
                  </dd>
                </div>
              ))}
            </dl>
          </section>
        ))}
      </div>
    </QuietDialog>
  );
}

/**
 * Takes caps that are already split and named, as capsFor returns them. The fixed direction keeps
 * the modifier before its key in a language written from right to left.
 */
export function Caps({ caps }: { caps: readonly string[] }): ReactNode {
  return (
    <span className="ks-caps" dir="ltr">
      {caps.map((cap) => (
        <kbd key={cap}>{cap}</kbd>
      ))}
    </span>
  );
}

/**
 * Keys that aren't listed here, such as Tab or Esc, keep their names on Apple computers too.
 */
const APPLE_CAPS: Record<string, string> = { Mod: '⌘', Alt: '⌥', Shift: '⇧' };

/** The caps as this computer's keyboard shows them. */
export function capsFor(shortcut: string): string[] {
  // An Apple computer tells a platform such as 'MacIntel'; whatever doesn't match gets the names
  // with Ctrl.
  const isApple = /Mac|iPhone|iPad/.test(navigator.platform);
  // The last key can be the sign itself.
  const caps = shortcut.split(/\+(?=.)/);
  // The split needs a character after the plus sign, so 'Mod++' gives 'Mod' and '+', not an empty
  // last cap. That reads ⌘ and + on Apple computers, Ctrl and + elsewhere; 'Shift+Tab' changes
  // only on Apple, to ⇧ and Tab.
  return caps.map((cap) => (isApple ? (APPLE_CAPS[cap] ?? cap) : cap === 'Mod' ? 'Ctrl' : cap));
}
