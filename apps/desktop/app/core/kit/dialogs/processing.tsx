// Says what is being made while a task runs, such as a download. Whoever closes it goes on working: the task ends all the same.
import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { I18nProvider } from '../../words/provider.tsx';
import type { Translate } from '../../words/translate.ts';
import { QuietDialog } from './quiet-dialog.tsx';
import './processing.css';

export interface ProcessingOptions {
  t: Translate;
  /** In the person's language, as `message` is. */
  title: string;
  message: string;
}

/** Settles as the task does; telling the person about a failure is left to the caller. */
export async function runWithProcessing<Result>(
  task: () => Result | Promise<Result>,
  options: ProcessingOptions,
): Promise<Result> {
  const place = document.createElement('div');
  document.body.append(place);
  const root = createRoot(place);
  const close = () => {
    root.unmount();
    place.remove();
  };
  root.render(
    <I18nProvider>
      <Processing {...options} onClose={close} />
    </I18nProvider>,
  );
  try {
    return await task();
  } finally {
    close();
  }
}

function Processing({ t, title, message, onClose }: ProcessingOptions & { onClose(): void }): ReactNode {
  return (
    <QuietDialog title={title} onClose={onClose} width={400} testId="processing">
      <div className="qd-processing" role="status">
        <span className="ds-spinner" aria-hidden="true" />
        <span>
          {message}
          <small>{t('export.progress.closeNote')}</small>
        </span>
      </div>
    </QuietDialog>
  );
}
