// What stands where no item is listed: why there is none, and what leads on from there.

import { FilePlus, RotateCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { CreateHost } from './browser-menus.tsx';
import { EmptyPlace } from './empty-place.tsx';
import { isOwnPlace } from './place-head.tsx';
import { guessPlan } from './rows/skeleton-plan.ts';
import { SkeletonGrid, SkeletonList, SoonThere } from './rows/skeletons.tsx';

export interface NothingListedHost extends CreateHost {
  isLoading?: boolean;
  /** The folder was moved, renamed or deleted, or never was. */
  isGone?: boolean;
  /** Nothing could be read; asks for another try. */
  onRetry?(): void;
  onOpenFolder(path: string): void;
  /** Stands in a workspace that holds nothing yet. */
  emptyWorkspace?: ReactNode;
}

interface NothingListedProps {
  host: NothingListedHost;
  dest: string;
  folderPath?: string | null;
  wsSlug: string;
  asCards: boolean;
  canCreate: boolean;
  /** The items are still worked out. */
  isWorking: boolean;
  /** Set where filters may have hidden them. */
  onClearFilters?(): void;
}

export function NothingListed(props: NothingListedProps): ReactNode {
  const { host, dest, folderPath, wsSlug, canCreate } = props;
  const { t } = useTranslation();
  const scope = folderPath || wsSlug;
  const plan = guessPlan(dest, { atRoot: !folderPath });
  const shape = props.asCards ? <SkeletonGrid plan={plan} /> : <SkeletonList plan={plan} />;
  if (host.isLoading || props.isWorking) return <SoonThere isLate={host.isLoading}>{shape}</SoonThere>;
  if (host.onRetry) {
    return (
      <EmptyPlace about="unread">
        <Button look="outline" onClick={host.onRetry}>
          <RotateCw size={16} aria-hidden="true" />
          {t('common.retry')}
        </Button>
      </EmptyPlace>
    );
  }
  if (props.onClearFilters) {
    return (
      <EmptyPlace about="filtered">
        <Button look="outline" onClick={props.onClearFilters}>
          {t('drive.clearFilters')}
        </Button>
      </EmptyPlace>
    );
  }
  if (host.emptyWorkspace && canCreate && dest === 'files' && scope === wsSlug && !host.isGone)
    return host.emptyWorkspace;
  return (
    <EmptyPlace about={isOwnPlace(dest) && !folderPath ? dest : host.isGone ? 'gone' : 'folder'}>
      {host.isGone && (
        <Button look="outline" onClick={() => host.onOpenFolder(dest === 'shared' ? '' : wsSlug)}>
          {t(dest === 'shared' ? 'drive.dest.shared' : 'folderHub.allFiles')}
        </Button>
      )}
      {canCreate && host.creatable.includes('page') && (
        <Button look="primary" onClick={() => host.onCreate('page', scope)} testId="first-page">
          <FilePlus size={16} aria-hidden="true" />
          {t('drive.newBlankPage')}
        </Button>
      )}
    </EmptyPlace>
  );
}
