// A paper that goes with a form: it is sent as soon as it is picked, and shown before anything is saved.
import type { ReactNode } from 'react';
import { FILE_MAX_BYTES } from '#shared/service/partners/stored-files.ts';
import { FormField, type FormFieldProps } from '../../core/form/form-field.tsx';
import { apiErr } from '../../core/service/api-err.ts';
import { type Action, useAction } from '../../core/service/use-action.ts';
import type { SentFile } from '../kit/send-file.ts';
import { FilePickButton } from './file-pick-button.tsx';
import './form.css';

/** Sends the first of the picked files, and hands on what the service has made of it. `tooBig` says that it can't be sent. */
export function usePaper(
  send: (file: File) => Promise<SentFile>,
  onSent: (file: SentFile) => void,
  tooBig?: string,
): Action<[readonly File[]]> {
  return useAction(
    'send a paper',
    async ([file]: readonly File[]) => {
      if (!file) return;
      if (tooBig && file.size > FILE_MAX_BYTES) throw new Error(tooBig);
      onSent(await send(file));
    },
    apiErr,
  );
}

export interface PaperFieldProps extends Omit<FormFieldProps, 'children'> {
  paper: Action<[readonly File[]]>;
  file: SentFile | null;
  /** What the button says; while it is sent, the button turns. */
  pickLabel: string;
  accept: string;
  /** In place of a file that was picked here. */
  kept?: ReactNode;
}

export function PaperField({ paper, file, pickLabel, accept, kept, ...field }: PaperFieldProps): ReactNode {
  return (
    <FormField {...field}>
      {(control) => (
        <div className="pk-paper" aria-busy={paper.isBusy}>
          {file ? <Preview name={file.name} preview={file.preview} /> : kept}
          <FilePickButton
            {...control}
            label={pickLabel}
            accept={accept}
            disabled={paper.isBusy}
            onPick={paper.run}
          />
          {paper.isBusy && <span className="ds-spinner" aria-hidden="true" />}
          {paper.failure && <p role="alert">{paper.failure}</p>}
        </div>
      )}
    </FormField>
  );
}

function Preview({ name, preview }: Pick<SentFile, 'name' | 'preview'>): ReactNode {
  return preview.startsWith('data:image/') ? (
    <img className="pk-thumb" src={preview} alt={name} title={name} width={96} height={96} />
  ) : (
    <span className="pk-file">📎 {name}</span>
  );
}
