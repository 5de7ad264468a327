// The frame of the list of private copies: it stands at once, while what opens them is still on its way.
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { Screen } from './sheets.tsx';

/**
 * `children` is the only part that may have to wait. The header needs nothing but words, so the
 * list can be closed while its rows are still loading. The button and the screen's own way back
 * both end in `onClose`.
 */
export function ListScreen({ onClose, children }: { onClose(): void; children: ReactNode }): ReactNode {
  const { t } = useTranslation();
  return (
    <Screen testId="phone-copies" label={t('phoneCopies.title')} onBack={onClose}>
      <header className="pc-head">
        <div className="pc-names">
          <h1>{t('phoneCopies.title')}</h1>
        </div>
        <IconButton label={t('common.close')} onClick={onClose}>
          <X size={20} />
        </IconButton>
      </header>
      <div className="pc-list">{children}</div>
    </Screen>
  );
}

/**
 * Stands in for rows on their way. The rows never change order, so their numbers serve as keys;
 * `aria-hidden` keeps them from screen readers.
 */
export function Coming(): ReactNode {
  return [0, 1, 2].map((row) => (
    <div key={row} className="pc-row" aria-hidden="true">
      <Skeleton w={36} h={36} r={999} />
      <span>
        <Skeleton w="60%" h={14} />
        <Skeleton w="35%" h={12} />
      </span>
    </div>
  ));
}
