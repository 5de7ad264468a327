// A dialog that asks for one name, and takes it by its button or by Enter.
import { type ReactNode, useState } from 'react';
import { QuietDialog, QuietPrimary, quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';

export interface NameDialogProps {
  title: string;
  subtitle: string;
  /** What the field is for. */
  label: string;
  /** On the button. */
  take: string;
  longest: number;
  testId: string;
  onClose(): void;
  /** The name has no blanks around it, and isn't empty. */
  onPick(name: string): void;
}

export function NameDialog(props: NameDialogProps): ReactNode {
  const { title, subtitle, label, take, longest, testId, onClose, onPick } = props;
  const [name, setName] = useState('');
  const trimmed = name.trim();
  return (
    <QuietDialog
      title={title}
      subtitle={subtitle}
      onClose={onClose}
      testId={testId}
      footer={
        <QuietPrimary disabled={!trimmed} onClick={() => onPick(trimmed)}>
          {take}
        </QuietPrimary>
      }
    >
      <input
        className={quietInputClass}
        data-autofocus=""
        placeholder={label}
        aria-label={label}
        maxLength={longest}
        value={name}
        onChange={(event) => setName(event.target.value)}
        onKeyDown={(event) => {
          // Enter also ends the writing of a character that takes several keys.
          if (event.key !== 'Enter' || !trimmed || event.nativeEvent.isComposing) return;
          event.preventDefault();
          onPick(trimmed);
        }}
      />
    </QuietDialog>
  );
}
