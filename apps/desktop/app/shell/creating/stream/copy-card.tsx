// A site of the feed that is becoming the person's own.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { CardHeadline } from '../../../generation/stream/headline.tsx';
import '../../../create/onboarding/onboarding.css';
import type { CustomizeDetails } from '../flow/flow-state.ts';

/**
 * `choose` decides between two states. While it is given, the copy waits for a workspace and the
 * card offers the button; without it the card reports progress in a `status` region, which screen
 * readers announce, and uses another text once `workspace` is known.
 */
export function CopyCard({ workspace, choose }: CustomizeDetails): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="ob-copying">
      <CardHeadline text={t(choose ? 'feed.copyWaits' : 'feed.copying')} />
      {choose ? (
        <Button look="primary" onClick={choose}>
          {t('feed.chooseWorkspace')}
        </Button>
      ) : (
        <p role="status">{t(workspace ? 'feed.copyingInto' : 'feed.copyingHint', { workspace })}</p>
      )}
    </div>
  );
}
