import type { ComponentProps, ReactNode } from 'react';
import { FormField, type FormFieldProps } from '../../core/form/form-field.tsx';

export interface TextFieldProps extends Omit<FormFieldProps, 'children'> {
  value: string;
  onChange(text: string): void;
  /** For texts of several lines. */
  rows?: number;
  /** What the browser may fill in, the keyboard of a phone and so on. */
  input?: Pick<ComponentProps<'input'>, 'type' | 'autoComplete' | 'maxLength' | 'dir'>;
}

/** A labelled field for a text. */
export function TextField({ value, onChange, rows, input, ...field }: TextFieldProps): ReactNode {
  return (
    <FormField {...field}>
      {(control) => {
        const shared = { ...control, className: 'ds-field', value };
        return rows ? (
          <textarea
            {...shared}
            rows={rows}
            autoComplete={input?.autoComplete}
            onChange={({ target }) => onChange(target.value)}
          />
        ) : (
          <input {...input} {...shared} onChange={({ target }) => onChange(target.value)} />
        );
      }}
    </FormField>
  );
}
