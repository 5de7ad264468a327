// The rows of chips in the chat: what to begin with, and what can follow an answer.
import type { CSSProperties, ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { ChipGlyph } from './chip-glyph.tsx';
import './chips.css';
import { type ChipHandlers, useRunChip } from './run-chip.tsx';
import type { ChatChip } from './starters.ts';
import type { TriedKind } from './tried.ts';

export interface ChipRowProps {
  chips: readonly ChatChip[];
  handlers: ChipHandlers;
}

/**
 * Pressing goes through `run`, which calls `markTried` only for a chip of the kind "plan".
 */
export function ChatStarters({
  chips,
  handlers,
  markTried,
}: ChipRowProps & { markTried?(kind: TriedKind): void }): ReactNode {
  const { t } = useTranslation();
  // Hooks come before the return for an empty list, because React needs the same hooks in the same
  // order on each render.
  const { run, picker } = useRunChip(handlers, markTried);
  // Without chips the file input goes too, which is fine, as only a chip can open it.
  if (chips.length === 0) return null;
  return (
    <div className="cht-starters" role="group" aria-label={t('chat.start.label')}>
      {chips.map((chip, position) => (
        <button
          key={chip.id}
          type="button"
          className="cht-sug"
          style={{ '--i': position } as CSSProperties}
          disabled={handlers.disabled}
          onClick={() => run(chip)}
        >
          {chip.icon && <ChipGlyph icon={chip.icon} />}
          <span>{chip.text || t(chip.label)}</span>
        </button>
      ))}
      {picker}
    </div>
  );
}

/**
 * Takes replies as well as the program's own actions. A reply has an empty label and no icon, so
 * its `text` is shown and it gets the class for spoken chips; an action such as save has no `text`
 * and shows its translated label.
 */
export function ChatNextSteps({ chips, handlers }: ChipRowProps): ReactNode {
  const { t } = useTranslation();
  // No `markTried` is passed, so a press in this row records nothing as tried.
  const { run, picker } = useRunChip(handlers);
  if (chips.length === 0) return null;
  // An empty string puts `data-reply` on the button, while undefined leaves it out.
  return (
    <div className="cht-next" role="group" aria-label={t('chat.next.label')}>
      {chips.map((chip, position) => (
        <button
          key={chip.id}
          type="button"
          className={`cht-sug cht-sug-sm${chip.icon ? '' : ' cht-sug-say'}`}
          style={{ '--i': position } as CSSProperties}
          data-reply={chip.action.type === 'say' ? '' : undefined}
          disabled={handlers.disabled}
          onClick={() => run(chip)}
        >
          {chip.icon && <ChipGlyph icon={chip.icon} />}
          <span dir="auto">{chip.text || t(chip.label)}</span>
        </button>
      ))}
      {picker}
    </div>
  );
}
