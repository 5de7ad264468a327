// A labelled control of a form.
//
//   <FormField label={t('…')} required invalid={isMissing}>
//     {(field) => <input {...field} className="ds-field" value={…} onChange={…} />}
//   </FormField>
import { type ReactNode, useId } from 'react';
import './form-field.css';

/** What ties a control to its label and its hint. */
export interface FieldProps {
  id: string;
  'aria-describedby'?: string;
  'aria-invalid'?: true;
  'aria-required'?: true;
}

export interface FormFieldProps {
  label: string;
  hint?: string;
  required?: boolean;
  /** It is missing, or can't be as it is. */
  invalid?: boolean;
  /** Over the whole width of the form. */
  wide?: boolean;
  children(field: FieldProps): ReactNode;
}

export function FormField({ label, hint, required, invalid, wide, children }: FormFieldProps): ReactNode {
  const id = useId();
  const hintId = `${id}-hint`;
  const field: FieldProps = {
    id,
    'aria-describedby': hint ? hintId : undefined,
    'aria-invalid': invalid || undefined,
    'aria-required': required || undefined,
  };
  return (
    <div className="pk-field" data-wide={wide || undefined}>
      <label htmlFor={id}>
        {label}
        {required && (
          <span className="pk-star" aria-hidden="true">
            {' *'}
          </span>
        )}
      </label>
      <div className="pk-control" data-invalid={invalid || undefined}>
        {children(field)}
      </div>
      {hint && <small id={hintId}>{hint}</small>}
    </div>
  );
}
