// Everything is set up: the shared folders are being read, and the mark closes.
import { type ReactNode, useEffect, useState } from 'react';
import { Halfway } from '../../pictures/halfway.tsx';
import { StepFoot, StepPage, type StepProps } from '../step-page.tsx';
import { DoneFolders } from './done-folders.tsx';

/**
 * How long the mark stands open before it closes.
 */
const CLOSE_AFTER_MS = 500;

export function DoneStep({ env, t, end }: StepProps): ReactNode {
  const [isClosed, setClosed] = useState(false);
  useEffect(() => {
    // The third argument is what the timer passes on, so this calls `setClosed(true)`. The first
    // drawing has to be the open mark, or there would be no change to see.
    const timer = setTimeout(setClosed, CLOSE_AFTER_MS, true);
    return () => clearTimeout(timer);
  }, []);
  // Read at each render, so newer figures reach the list. Without folders the list is left out and
  // another line is said.
  const { folders } = env.tm.state;
  return (
    <>
      <StepPage
        picture={
          <div className="tmo-mark-alone">
            <Halfway size={112} closed={isClosed} />
          </div>
        }
        title={t('tmo.done.title')}
        line={t(folders.length > 0 ? 'tmo.done.line' : 'tmo.done.lineAlone')}
      >
        {folders.length > 0 && <DoneFolders folders={folders} locale={env.locale} t={t} />}
      </StepPage>
      <StepFoot go={t('tmo.done.go')} onGo={() => end()} />
    </>
  );
}
