import { type ReactNode, useId } from 'react';
import type { FieldProps } from '../../core/form/form-field.tsx';
import './form.css';

export interface FilePickButtonProps extends Partial<FieldProps> {
  label: string;
  /** As an input of the browser takes it. */
  accept: string;
  multiple?: boolean;
  disabled?: boolean;
  onPick(files: readonly File[]): unknown;
}

/** The same file can be picked again. */
export function FilePickButton({
  label,
  accept,
  disabled,
  onPick,
  id,
  ...more
}: FilePickButtonProps): ReactNode {
  const ownId = useId();
  return (
    <span className="pk-pick" data-disabled={disabled || undefined}>
      <input
        {...more}
        id={id ?? ownId}
        type="file"
        accept={accept}
        disabled={disabled}
        onChange={({ currentTarget }) => {
          // The list is the input's own, and is emptied with it.
          const files = [...(currentTarget.files ?? [])];
          currentTarget.value = '';
          if (files.length > 0) void onPick(files);
        }}
      />
      <label className="ds-button" data-look="outline" htmlFor={id ?? ownId}>
        {label}
      </label>
    </span>
  );
}
