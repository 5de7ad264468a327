// Stands in for the live answers as long as there are none.
import type { ReactNode } from 'react';
import { copyText } from '../../core/host/copy-text.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { shortLink } from '../../publishing/classes/progress.ts';

export interface WaitingProps {
  published: boolean;
  /**
   * Null while published leaves out both the link and its button; the title and body stay.
   */
  publicUrl: string | null;
  /** On this computer, nothing is published: the page itself is where people answer. */
  isLocal?: boolean;
}

export function Waiting({ published, publicUrl, isLocal }: WaitingProps): ReactNode {
  const { t } = useTranslation();
  // Being local wins over being published. The word becomes part of two translation keys, as in
  // "waitingTitle" and "waitingBody", so a new kind needs both texts. The dot counts as live for
  // every kind but "notLive".
  const kind = isLocal ? 'local' : published ? 'waiting' : 'notLive';
  // Takes the link as an argument because the button exists only where there is one. The full
  // address is copied, although the screen shows its short form.
  const copy = async (link: string): Promise<void> => {
    if (await copyText(link)) showToast(t('liveAnswers.linkCopied'), { kind: 'success' });
    else showToast(t('liveAnswers.copyFailed'), { kind: 'error' });
  };
  return (
    <div className="la-waiting" role="status" data-testid="live-waiting">
      <span className="la-dot" data-live={kind !== 'notLive' || undefined} aria-hidden="true" />
      <h2>{t(`liveAnswers.${kind}Title`)}</h2>
      <p>{t(`liveAnswers.${kind}Body`)}</p>
      {published && publicUrl && (
        <>
          <p className="la-link" dir="ltr">
            {shortLink(publicUrl)}
          </p>
          <Button look="primary" onClick={() => void copy(publicUrl)}>
            {t('liveAnswers.copyLink')}
          </Button>
        </>
      )}
    </div>
  );
}
