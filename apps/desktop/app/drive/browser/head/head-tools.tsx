// The buttons at the end of the drive's head: how the items are shown, and what can be made or emptied here.

import { ArrowUpDown, Plus, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { DriveMenuHandle } from '../../../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../../../core/kit/menus/menu-rows.ts';
import { isPhone } from '../../../core/kit/use-phone.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { IconBtn } from '../browser-controls.tsx';
import { viewMenu } from '../browser-menus.tsx';
import type { Arrangement } from './arrangement.ts';
import { offeredViews, ViewSwitch } from './view-switch.tsx';

interface HeadToolsProps {
  arrangement: Arrangement;
  menu: DriveMenuHandle;
  /** Set in a trash that holds something. */
  onEmptyTrash?(): void;
  /** Set where something can be made: the rows of its menu. */
  newRows?(): DriveMenuItem[];
}

export function HeadTools({ arrangement, menu, onEmptyTrash, newRows }: HeadToolsProps): ReactNode {
  const { t } = useTranslation();
  const { view, mapAllowed, onView } = arrangement;
  return (
    <div className="db-tools">
      <ViewSwitch view={view} onChange={onView} mapAllowed={mapAllowed} t={t} />
      <IconBtn
        label={t('drive.sortBy')}
        hasMenu
        testId="view-menu"
        onClick={(el) => {
          const views = isPhone() ? offeredViews(mapAllowed) : [];
          menu.openAt(viewMenu({ ...arrangement, views }, t), { el, align: 'right' }, t('drive.sortBy'));
        }}
      >
        <ArrowUpDown size={16} aria-hidden="true" />
      </IconBtn>
      {onEmptyTrash && (
        <Button look="outline" testId="empty-trash-button" onClick={onEmptyTrash}>
          <Trash2 size={16} aria-hidden="true" />
          {t('drive.emptyTrash')}
        </Button>
      )}
      {newRows && (
        <Button
          look="primary"
          aria-haspopup="menu"
          testId="drive-new"
          onClick={(event) =>
            menu.openAt(newRows(), { el: event.currentTarget, align: 'right' }, t('drive.new'))
          }
        >
          <Plus size={16} aria-hidden="true" />
          {t('drive.new')}
        </Button>
      )}
    </div>
  );
}
