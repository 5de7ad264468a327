// What can be done with several picked items at once. It stands in place of the head's tools.

import { FolderInput, ListChecks, Star, Trash2, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { DriveItem } from '../../model/drive-item.ts';
import { IconBtn, Pill, useLeaving } from '../browser-controls.tsx';

/**
 * Each handler may be left out. The bar then has no button for it, so a host passes just what it
 * can carry out. Moving and deleting also need `may` to agree for the selection; starring needs no
 * such consent.
 */
export interface SelectionActions {
  onMove?(items: DriveItem[]): void;
  onStar?(items: DriveItem[]): void;
  onTrash?(items: DriveItem[]): void;
}

interface SelectionBarProps extends SelectionActions {
  items: DriveItem[];
  /** Whether all of them offer it. */
  may(action: 'move' | 'trash'): boolean;
  /**
   * While this is true, the button that selects all is left out, as it could add nothing.
   */
  isEverything: boolean;
  onAll(): void;
  onClear(): void;
}

export function SelectionBar(props: SelectionBarProps): ReactNode {
  const { items, may, isEverything, onMove, onStar, onTrash, onAll, onClear } = props;
  const { t, locale } = useTranslation();
  const count = items.length;
  // It has to run before the early return, because hooks must be called in the same order on each
  // render. When the last of 3 items is let go, `count` goes to 0 and this stays true for 240 ms,
  // so the bar remains with `data-leaving` set. With reduced motion it is false at once.
  const isLeaving = useLeaving(count > 0);
  // While the bar is leaving, `items` is already empty. The status text is then blank, where it
  // would otherwise read as a selection of 0.
  if (count === 0 && !isLeaving) return null;
  return (
    <div className="db-selection" data-leaving={isLeaving || undefined} data-testid="selection">
      <IconBtn label={t('drive.clearSelection')} onClick={onClear}>
        <X size={17} aria-hidden="true" />
      </IconBtn>
      <b role="status">
        {count > 0 &&
          t(count === 1 ? 'drive.oneSelected' : 'drive.nSelected', { count: count.toLocaleString(locale) })}
      </b>
      {onMove && may('move') && (
        <Pill label={t('tree.moveTo')} testId="selected-move" onClick={() => onMove(items)}>
          <FolderInput size={16} aria-hidden="true" />
          <span>{t('tree.moveTo')}</span>
        </Pill>
      )}
      {onStar && (
        <Pill label={t('drive.star')} testId="selected-star" onClick={() => onStar(items)}>
          <Star size={16} aria-hidden="true" />
          <span>{t('drive.star')}</span>
        </Pill>
      )}
      {onTrash && may('trash') && (
        <Pill label={t('tree.moveToTrash')} danger testId="selected-trash" onClick={() => onTrash(items)}>
          <Trash2 size={16} aria-hidden="true" />
          <span>{t('tree.moveToTrash')}</span>
        </Pill>
      )}
      <span className="db-space" />
      {!isEverything && (
        <Pill label={t('drive.selectAll')} testId="select-all" onClick={onAll}>
          <ListChecks size={16} aria-hidden="true" />
          <span>{t('drive.selectAll')}</span>
        </Pill>
      )}
    </div>
  );
}
