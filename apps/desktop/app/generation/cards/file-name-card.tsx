// Names the file that a run will make. The name is found from the request, and the person can write another.
import { ArrowRight } from 'lucide-react';
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { fileNameFrom } from '#shared/files/file-name-from.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { recordFlowAction, typedField } from '../../create/run-log/run-log.ts';
import './cards.css';
import { freeName, slugForFile } from './file-name.ts';

interface FileNameCardProps {
  /** What the page is for, in a few words. */
  request: string;
  /** The file names in the folder. */
  taken: ReadonlySet<string>;
  onConfirm(fileName: string): void;
  onCancel(): void;
}

const MOST_WORDS = 8;
/** For requests that no name can be made of. */
const UNNAMED = 'untitled';

export function FileNameCard({ request, taken, onConfirm, onCancel }: FileNameCardProps): ReactNode {
  const { t } = useTranslation();
  const noteId = useId();
  const [name, setName] = useState(() =>
    freeName(slugForFile(request, MOST_WORDS) || fileNameFrom(request) || UNNAMED, taken),
  );
  const typed = typedField('file_name_typed');
  const wanted = fileNameFrom(name.replace(/\.html?$/i, ''));
  const free = freeName(wanted || UNNAMED, taken);
  const confirm = (event: FormEvent): void => {
    event.preventDefault();
    recordFlowAction('file_name', { chars: free.length });
    onConfirm(`${free}.html`);
  };
  return (
    <form className="gfn" onSubmit={confirm}>
      <label className="gfn-field">
        <input
          className="ds-field"
          dir="auto"
          aria-label={t('genStream.fileName.label')}
          aria-describedby={noteId}
          spellCheck={false}
          maxLength={120}
          value={name}
          onChange={({ target }) => setName(target.value)}
          {...typed}
          onFocus={(event) => {
            typed.onFocus(event);
            // Another name takes its place as soon as it is typed.
            event.target.select();
          }}
        />
        <span aria-hidden="true">.html</span>
      </label>
      <p id={noteId} className="gfn-note" role="status">
        {wanted && free !== wanted ? t('genStream.fileName.taken', { name: free }) : ''}
      </p>
      <div className="gfn-foot">
        <Button onClick={onCancel}>{t('common.cancel')}</Button>
        <Button look="primary" type="submit">
          {t('common.continue')}
          <ArrowRight size={16} aria-hidden="true" />
        </Button>
      </div>
    </form>
  );
}
