// The way to share the open page, with a menu of more ways beside it.
import { ChevronDown, Link } from 'lucide-react';
import type { ReactNode, Ref } from 'react';
import { ensureEditorBarStyles } from './bar-styles.ts';

export interface ShareButtonProps {
  onClick(): void;
  disabled?: boolean;
  word: string;
  label: string;
  hint?: string;
  icon?: ReactNode;
  /** Opens the menu. */
  caret?: { onToggle(): void; label: string; open: boolean };
  menu?: ReactNode;
  wrapRef?: Ref<HTMLDivElement>;
  phone?: boolean;
  primary?: boolean;
  /** Their names for guides: of the whole, of the button, and of what opens the menu. */
  guides?: { group?: string; button?: string; caret?: string };
}

export function ShareButton(props: ShareButtonProps): ReactNode {
  // Readers have it without a bar.
  ensureEditorBarStyles();
  const { onClick, disabled, word, label, hint, icon, caret, menu, wrapRef, phone, primary, guides } = props;
  return (
    <div
      ref={wrapRef}
      className="eb-share"
      data-guide={guides?.group}
      data-testid="toolbar-share-group"
      data-solo={caret ? undefined : ''}
      data-phone={phone ? '' : undefined}
      data-primary={primary ? '' : undefined}
    >
      <button
        type="button"
        data-testid="toolbar-share-link"
        data-guide={guides?.button}
        aria-label={label}
        title={hint}
        disabled={disabled}
        onClick={onClick}
      >
        {icon ?? <Link size={15} aria-hidden="true" />}
        {!phone && <span className="eb-w eb-w-share">{word}</span>}
      </button>
      {caret && (
        <button
          type="button"
          data-testid="toolbar-share-chevron"
          data-guide={guides?.caret}
          aria-label={caret.label}
          title={caret.label}
          aria-haspopup="menu"
          aria-expanded={caret.open}
          disabled={disabled}
          onClick={caret.onToggle}
        >
          <ChevronDown size={14} aria-hidden="true" />
        </button>
      )}
      {menu}
    </div>
  );
}
