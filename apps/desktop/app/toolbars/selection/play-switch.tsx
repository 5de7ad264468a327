// Switches a game or the like between being played and being edited.
import { Pencil } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Translate } from '../../core/words/translate.ts';
import { PlayGlyph } from '../bar/save-glyphs.tsx';

export interface PlayEditButtonProps {
  t: Translate;
  editing: boolean;
  disabled?: boolean;
  onCommand(command: 'playEdit' | 'playDone'): void;
  testId?: string;
}

/**
 * Label and icon tell what a click will do, not what is going on: while editing, it shows the play
 * sign and sends `playDone`. `aria-pressed` does tell the present state. Preventing the default of
 * the mouse press keeps the focus, and with it a text selection, where it was.
 */
export function PlayEditButton({ t, editing, disabled, onCommand, testId }: PlayEditButtonProps): ReactNode {
  const label = editing ? t('selbar.playDone') : t('selbar.playEdit');
  return (
    <button
      type="button"
      className="eb-btn sb-play"
      data-testid={testId}
      data-editing={editing || undefined}
      aria-pressed={editing}
      aria-label={label}
      title={label}
      disabled={disabled}
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => onCommand(editing ? 'playDone' : 'playEdit')}
    >
      {editing ? <PlayGlyph /> : <Pencil size={14} aria-hidden="true" />}
      <span>{label}</span>
    </button>
  );
}
