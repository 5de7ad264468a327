// A new job, or one that is changed. What it pays counts for whoever gets it from now on.
import { type ReactNode, useState } from 'react';
import { FormField } from '../../../../core/form/form-field.tsx';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../../../core/kit/dialogs/quiet-dialog.tsx';
import { type JobFields, readJob } from './job-draft.ts';

/**
 * The form holds none of the typed text itself. The caller keeps the fields and has to hand back
 * what onChange gives it, or typing shows nothing.
 */
export interface JobFormProps {
  title: string;
  saveLabel: string;
  fields: JobFields;
  /** Of its pay. */
  currency: string;
  isBusy: boolean;
  /**
   * Gets the whole set of fields with one replaced, not just the change.
   */
  onChange(fields: JobFields): void;
  /**
   * Excluding arrays takes away the list of wrong names that readJob may return, so a caller is
   * handed nothing but a complete job, without its status.
   */
  onSave(job: Exclude<ReturnType<typeof readJob>, unknown[]>): void;
  /** Closed for now: what was typed is there when it is opened again. */
  onClose(): void;
  onCancel(): void;
}

/**
 * The names stay literal through "as const", which lets them index the fields and be passed to
 * isWrong. The order here is the order on screen.
 */
const NUMBERS = [
  { name: 'deliverableCount', label: 'Tasks for each contractor' },
  { name: 'pay', label: 'Pay for a task' },
  { name: 'maxContractors', label: 'Contractors at most' },
  { name: 'completionDays', label: 'Days to finish, once started' },
] as const;

export function JobForm(props: JobFormProps): ReactNode {
  const { title, saveLabel, fields, currency, isBusy, onChange, onSave, onClose, onCancel } = props;
  // Stays true once set, for as long as the form is mounted.
  const [isTried, setTried] = useState(false);
  // Read anew at each render, so it is either the job or the names of the wrong fields for exactly
  // what is shown.
  const job = readJob(fields);
  // Nothing is marked before the first try to save, so an empty new form doesn't open full of
  // errors. After that the marks follow the typing, and a field loses its mark as soon as it can
  // be read.
  const isWrong = (name: keyof JobFields): boolean => isTried && Array.isArray(job) && job.includes(name);
  // The try is noted even when the job is right; a wrong one stops here, and the marks appear with
  // the next render.
  const save = (): void => {
    setTried(true);
    if (!Array.isArray(job)) onSave(job);
  };
  return (
    <QuietDialog
      title={title}
      width={600}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onCancel}>Cancel</Button>
          <Button look="primary" busy={isBusy} onClick={save}>
            {saveLabel}
          </Button>
        </>
      }
    >
      <div className="pk-form ctr-job">
        <FormField label="Title" required wide invalid={isWrong('title')}>
          {(field) => (
            <input
              {...field}
              className="ds-field"
              dir="auto"
              value={fields.title}
              onChange={({ target }) => onChange({ ...fields, title: target.value })}
            />
          )}
        </FormField>
        <FormField label="Description" wide>
          {(field) => (
            <textarea
              {...field}
              className="ds-field"
              rows={6}
              dir="auto"
              value={fields.description}
              onChange={({ target }) => onChange({ ...fields, description: target.value })}
            />
          )}
        </FormField>
        {NUMBERS.map(({ name, label }) => (
          <FormField
            key={name}
            label={name === 'pay' ? `${label}, in ${currency}` : label}
            hint={name === 'pay' && isWrong(name) ? 'An amount such as 19.99' : undefined}
            required
            invalid={isWrong(name)}
          >
            {(field) => (
              <input
                {...field}
                className="ds-field"
                inputMode={name === 'pay' ? 'decimal' : 'numeric'}
                value={fields[name]}
                onChange={({ target }) => onChange({ ...fields, [name]: target.value })}
              />
            )}
          </FormField>
        ))}
      </div>
    </QuietDialog>
  );
}
