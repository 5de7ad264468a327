// Beside a page that somebody can't write in any more: what they wrote last is still here, and can become a page of their own.
import { type ReactNode, useEffect, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { draftDisplayName } from '../../../drive/files/drafts/page-draft.ts';
import { livePage } from '../live-page.ts';
import { isMoreKeptThanSaved, makeOwnPage } from '../saving/own-page.ts';
import { keptByRoom } from '../together/kept-by-room.ts';

/** Nothing is drawn when the file holds all that was written. */
export function KeptWords({ filePath }: { filePath: string }): ReactNode {
  const { t } = useTranslation();
  const isKept = useKept(filePath);
  const fileName = draftDisplayName(filePath);
  const own = useAction(
    'make an own page of a draft',
    () => makeOwnPage(filePath),
    t('save.restoreDraftFailed', { fileName }),
  );
  if (!isKept) return null;
  return (
    <>
      <span role="status">{own.failure ?? t('openProblem.kept')}</span>
      <Button busy={own.isBusy} testId="own-page" onClick={() => void own.run()}>
        {t('openProblem.makeOfKept')}
      </Button>
    </>
  );
}

function useKept(filePath: string): boolean {
  const [isKept, setKept] = useState(false);
  useEffect(() => {
    let isShown = true;
    const look = async () => {
      const isMore = await isMoreKeptThanSaved(filePath);
      if (isShown) setKept(isMore);
    };
    const follow = async () => {
      const page = livePage();
      await look();
      // The last words may have been on their way, and arrived.
      if (page?.filePath === filePath && (await keptByRoom(page)) === 'stored') await look();
    };
    void follow();
    return () => {
      isShown = false;
    };
  }, [filePath]);
  return isKept;
}
