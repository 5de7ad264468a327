// What the drive's lists and the sidebar both offer: making something in a folder, and the entries of an item's menu that
// need no screen of the list's own.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { useNewSheet } from '../../create/doors/new-sheet.ts';
import type { CreateKind } from '../../drive/browser/browser-menus.tsx';
import type { RowActions } from '../../drive/browser/menu/row-menu.tsx';
import type { DriveItem } from '../../drive/model/drive-item.ts';
import { requestTemplateRail } from '../../editor/deck/template-rail.ts';
import { useBlankCreate } from '../../generation/blank-create/blank-create.ts';
import { privateSharing } from '../../private-share/sheet/open-sheet.ts';
import { onAiEdit } from '../commands/ai-doors.ts';
import { createInDrive, offersAiEdit, offersPageChange } from '../creating/drive-create.ts';
import { openTemplates } from '../creating/open-templates.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { openWhenMade } from '../open-page/open-when-made.ts';
import { keepLettersFor } from '../open-page/written-ahead.ts';
import { openCreateView } from '../place/create-view.ts';
import { guardCreate } from '../session/guests/guard-create.ts';
import { sharingRowActions } from '../sharing/drive-doors.ts';
import { gitHubRepoPicker } from '../sharing/github-doors.ts';
import { placePage } from './create-folder.ts';
import { downloadItem } from './download-item.ts';
import { askForNewItem } from './new-item/ask-for-new-item.ts';
import { pageMade } from './new-page.ts';
import { askForUpload } from './uploads/ask-for-upload.ts';

export interface ItemDoors {
  /** The workspace's slug is its top. */
  make(kind: CreateKind, folder: string): void;
  /** New sheets are offered. */
  makesSheets: boolean;
  /** Whether that is known by now. */
  knowsOfSheets: boolean;
  actions: RowActions;
}

export function useItemDoors(): ItemDoors {
  const { t, locale } = useTranslation();
  const { create, host } = useBlankCreate();
  const userId = useStore(session, ({ user }) => user?.id);
  const isPrivate = useStore(privateSharing) !== 'no-service';
  const sheet = useNewSheet(userId);
  const make: ItemDoors['make'] = (kind, folder) => {
    const isTop = folder === activeWorkspace.get()?.slug;
    if (kind === 'folder') askForNewItem({ type: 'folder', targetFolder: folder });
    else if (kind === 'named') askForNewItem({ type: 'file', targetFolder: folder });
    else if (kind === 'ai' && isTop) void openCreateView();
    else if (kind === 'ai') createInDrive('ai', folder);
    else if (kind === 'template') openTemplates({ folderPath: folder });
    else if (kind === 'upload') askForUpload(folder);
    else if (kind === 'github') gitHubRepoPicker.open({ folderPath: folder });
    else {
      guardCreate((placeNow) => {
        const place = placeNow(folder);
        void keepLettersFor(() => {
          const open = openWhenMade();
          host.current = {
            t,
            locale,
            placePage,
            openFile(path) {
              pageMade(path);
              void open(path);
            },
            offerTemplates: requestTemplateRail,
          };
          sheet.deps.current = host.current;
          return kind === 'sheet' ? sheet.create(place) : create(kind === 'deck' ? 'deck' : 'document', place);
        });
      }, 'drive');
    }
  };
  const actions: RowActions = {
    ...sharingRowActions(isPrivate),
    preview: ({ path }) => void handleOpenFilePath(path, { forcePreviewMode: true }),
    ...((offersAiEdit() || offersPageChange()) && { ai: (item: DriveItem) => void onAiEdit(item) }),
    hasAi: ({ type, path }) => (type === 'file' && isHtmlName(path) ? offersPageChange() : offersAiEdit()),
    'new-page-in': ({ path }) => make('page', path),
    'new-folder-in': ({ path }) => make('folder', path),
    'upload-in': ({ path }) => make('upload', path),
    download: ({ path }) => void downloadItem(path),
  };
  return { make, makesSheets: sheet.available, knowsOfSheets: sheet.isKnown, actions };
}
