// Switches editing on and off: the whole page on a touch screen, pointing at its parts elsewhere.
import { Pen } from 'lucide-react';
import type { ReactNode } from 'react';
import type { Translate } from '../../core/words/translate.ts';

/**
 * One button stands for two switches: the touch editing mode, or the pointing mode elsewhere.
 * Which of them applies decides the state it shows, its hint and the callback it calls. It is
 * disabled without a file and during a preview.
 */
export interface EditToggleProps {
  t: Translate;
  filePath?: string;
  isTouchDevice: boolean;
  mobileEditingEngaged: boolean;
  editActive: boolean;
  previewMode: boolean;
  onToggleMobileEditing?(): void;
  onTogglePreview(): void;
}

export function EditToggle(props: EditToggleProps & { after(): void }): ReactNode {
  const { t, isTouchDevice, onToggleMobileEditing: toggleMobile } = props;
  // A touch device whose caller gives no touch callback falls back to the other switch, in state
  // as well as in action.
  const isMobile = isTouchDevice && toggleMobile !== undefined;
  const isEngaged = isMobile ? props.mobileEditingEngaged : props.editActive;
  const label = t(isEngaged ? 'toolbar.stopEditing' : 'toolbar.edit');
  return (
    <button
      type="button"
      className="it-edit"
      data-testid="toolbar-mobile-edit"
      aria-pressed={isEngaged}
      title={label}
      disabled={props.filePath === undefined || props.previewMode}
      onClick={() => {
        // The caller's follow-up runs before the switch, while the old mode still holds.
        props.after();
        if (isMobile) toggleMobile();
        else props.onTogglePreview();
      }}
    >
      <Pen size={15} aria-hidden="true" />
      <span className="it-address">
        {label}
        {!isEngaged && <small>{t(isMobile ? 'toolbar.editTouch' : 'toolbar.editHint')}</small>}
      </span>
    </button>
  );
}
