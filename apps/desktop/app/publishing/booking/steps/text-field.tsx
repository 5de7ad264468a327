// A labelled field of the setup that is sent when it is left.
import { type ComponentProps, type ReactNode, useId } from 'react';

export interface TextFieldProps extends ComponentProps<'input'> {
  label: string;
  text: string;
  /** What is typed makes no sense, and isn't sent. */
  isWrong?: boolean;
  onType(text: string): void;
  onLeave(): void;
}

export function TextField({ label, text, isWrong, onType, onLeave, ...more }: TextFieldProps): ReactNode {
  const id = useId();
  return (
    <div className="bk-field">
      <label htmlFor={id}>{label}</label>
      <input
        {...more}
        id={id}
        className="ds-field"
        value={text}
        aria-invalid={isWrong || undefined}
        onChange={(event) => onType(event.target.value)}
        onBlur={onLeave}
        onKeyDown={(event) => {
          if (event.key === 'Enter') onLeave();
        }}
      />
    </div>
  );
}
