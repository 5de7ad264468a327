// A page for adults is covered until somebody at this device has said that they are one.
import { type ReactNode, useState } from 'react';
import type { FeedItem } from '#shared/service/feed.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog, QuietGhost, QuietPrimary } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { confirmAdult } from '../../reader-safety/reader-safety.ts';

/** Above everything else in the app. */
const TOPMOST = 2_147_483_000;

export function MatureCardFrame({
  item,
  variant = 'grid',
}: {
  item: Pick<FeedItem, 'title' | 'publicId'>;
  variant?: 'top' | 'grid';
}): ReactNode {
  const isTop = variant === 'top';
  return (
    <div
      className="fd-mature"
      data-mature=""
      data-variant={variant}
      data-public-id={isTop ? undefined : item.publicId}
    >
      <MatureCover title={item.title} size={isTop ? 'md' : 'sm'} />
    </div>
  );
}

export function MatureCover({ title, size = 'md' }: { title: string; size?: 'md' | 'sm' }): ReactNode {
  const { t } = useTranslation();
  const [isAsking, setAsking] = useState(false);
  return (
    <div
      className="fd-cover"
      data-size={size}
      onClick={(event) => {
        event.preventDefault();
        event.stopPropagation();
      }}
    >
      <span className="fd-adults">18+</span>
      <strong dir="auto">{title}</strong>
      <p>{t('safety.mature.note')}</p>
      <Button look="outline" testId="mature-show" onClick={() => setAsking(true)}>
        {t('safety.mature.show')}
      </Button>
      {isAsking && <AgeGateDialog onClose={() => setAsking(false)} />}
    </div>
  );
}

export function AgeGateDialog({ onClose }: { onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const confirm = () => {
    void confirmAdult();
    onClose();
  };
  return (
    <QuietDialog
      title={t('safety.mature.question')}
      subtitle={t('safety.mature.explain')}
      width={420}
      layer={TOPMOST}
      testId="age-gate"
      onClose={onClose}
      footer={
        <>
          <QuietGhost onClick={onClose}>{t('safety.mature.notNow')}</QuietGhost>
          <QuietPrimary data-testid="age-yes" onClick={confirm}>
            {t('safety.mature.yes')}
          </QuietPrimary>
        </>
      }
    />
  );
}
