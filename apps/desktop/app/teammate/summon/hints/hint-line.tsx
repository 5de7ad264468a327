// One line of advice in the search panel.
import { X } from 'lucide-react';
import type { MouseEvent, ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import './hint-line.css';
import { hintParts, markerOf } from './hint-parts.ts';
import type { Hint } from './pick-hint.ts';

/**
 * Shows a hint as words with key caps in them, next to a button that dismisses it. The words are
 * themselves a button when onDo is given, and plain text otherwise.
 */
export interface HintLineProps {
  t: Translate;
  hint: Hint;
  /** It is on its way out. */
  leaving: boolean;
  onDo?: (() => void) | undefined;
  onDismiss(): void;
}

export function HintLine({ t, hint, leaving, onDo, onDismiss }: HintLineProps): ReactNode {
  const { words, vars = {}, caps = [] } = hint;
  // Markers take the place of the caps' values in the translated text, so each language decides
  // where a key stands. hintParts gets the real values in the same order, which is why both lists
  // come from `caps`.
  const marked = Object.fromEntries(caps.map((name, at) => [name, markerOf(at)]));
  const parts = hintParts(
    t(`teammate.w3.hints.${words}`, { ...vars, ...marked }),
    caps.map((name) => vars[name] ?? ''),
  );
  const said = parts.map(({ text, isKey }, at) =>
    isKey ? (
      <kbd key={at} className="ds-key" dir="ltr">
        {text}
      </kbd>
    ) : (
      text
    ),
  );
  // While the line is leaving, its buttons are still drawn but can't be reached with Tab.
  const tabIndex = leaving ? -1 : undefined;
  const dismiss = t('teammate.w3.hints.dismiss');
  return (
    <div className="sm-hint" role="status" data-leaving={leaving || undefined} data-testid="summon-hint">
      {onDo ? (
        <button type="button" tabIndex={tabIndex} onMouseDown={keep} onClick={onDo}>
          {said}
        </button>
      ) : (
        <span>{said}</span>
      )}
      <button
        type="button"
        className="sm-hint-x"
        tabIndex={tabIndex}
        aria-label={dismiss}
        title={dismiss}
        onMouseDown={keep}
        onClick={onDismiss}
      >
        <X size={11} aria-hidden="true" />
      </button>
    </div>
  );
}

/** The person goes on typing. */
function keep(event: MouseEvent): void {
  // Pressing the mouse on a button would move the focus there; cancelling that leaves it in the
  // field, and the click still fires.
  event.preventDefault();
}
