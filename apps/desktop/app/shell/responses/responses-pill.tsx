// Over a page that people have answered: the way to their answers. Whoever doesn't want it there puts it away.
import { Inbox, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { createStore, useStore } from '../../core/store.ts';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { returnKeyboard } from '../../editor/view/keyboard-return.ts';
import { openFile } from '../open-page/open-file.ts';
import { pageAnswers } from './answered-page.ts';
import { responsesOverlay } from './responses-view.ts';
import './responses-pill.css';

/** The pages whose pill was put away, until the window loads anew. */
const hiddenOn = createStore<readonly string[]>([]);

/** Whether the open page has it now. */
export function useResponsesPill(): boolean {
  const answers = useStore(pageAnswers);
  const hidden = useStore(hiddenOn);
  const file = useStore(openFile);
  const isAnswered = file !== null && file.opening === answers?.opening && answers.count !== 0;
  return isAnswered && !hidden.includes(file.filePath) && responsesOverlay.hasScreen();
}

/** `endOffset`: from the side where lines end, in pixels. */
export function ResponsesPill({ endOffset }: { endOffset: number }): ReactNode {
  const { t, locale } = useTranslation();
  const count = useStore(pageAnswers, (answers) => answers?.count);
  const putAway = (): void => {
    const path = openFile.get()?.filePath;
    if (path) hiddenOn.update((paths) => [...paths, path]);
    returnKeyboard();
  };
  const open = (): void => {
    void import('./open-responses.ts').then(({ openResponsesView }) => openResponsesView());
  };
  return (
    <div
      className="rp-pill"
      data-testid="responses-pill"
      data-lx-floats="responses"
      data-toast-avoid=""
      style={{ insetInlineEnd: endOffset }}
    >
      <button type="button" onClick={open}>
        <Inbox size={16} aria-hidden="true" />
        <span className="ds-hidden-text" data-on="phone">
          {t('drive.responses')}
        </span>
        {count ? <span className="rp-count">{formatNumber(count, locale)}</span> : null}
      </button>
      <IconButton label={t('common.dismiss')} onClick={putAway}>
        <X size={15} aria-hidden="true" />
      </IconButton>
    </div>
  );
}
