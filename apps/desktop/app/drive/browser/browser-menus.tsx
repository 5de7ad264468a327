// The menus of the drive browser's head: what can be made here, how the listing is shown, and what it is narrowed to.

import { FilePen, FolderGit2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { ChoiceGlyph } from '../../core/kinds/choice-glyph.tsx';
import { KindTile } from '../../core/kinds/kind-tiles.tsx';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import type { Translate } from '../../core/words/translate.ts';
import { uploadWord } from '../../core/words/upload-word.ts';
import type { SortKey } from '../model/listings.ts';
import { createHeading } from './create-heading.ts';
import { type Filters, TIME_FILTERS, TYPE_FILTERS } from './filters.ts';
import type { Arrangement } from './head/arrangement.ts';
import { VIEW_ICONS, VIEW_LABELS, type ViewMode } from './head/view-switch.tsx';

export type CreateKind =
  'ai' | 'page' | 'deck' | 'sheet' | 'template' | 'named' | 'folder' | 'upload' | 'github';

/**
 * Each row holds the kind, the key of its words and its icon. The order here is the order in the
 * menu.
 */
const MAKING: [CreateKind, string, ReactNode?][] = [
  ['ai', 'drive.createWithAi', <ChoiceGlyph key="ai" how="vyr" />],
  ['page', 'drive.newBlankPage', <KindTile key="page" kind="document" size={20} />],
  ['deck', 'drive.newPresentation', <KindTile key="deck" kind="presentation" size={20} />],
  ['sheet', 'drive.newSheet', <KindTile key="sheet" kind="sheet" size={20} />],
  ['template', 'drive.newFromTemplate', <ChoiceGlyph key="template" how="template" />],
  ['named', 'drive.newNamedPage', <FilePen key="named" size={17} />],
];
const BRINGING: typeof MAKING = [
  ['folder', 'tree.newFolder', <ChoiceGlyph key="folder" how="folder" />],
  ['upload', 'drive.uploadFiles', <ChoiceGlyph key="upload" how="upload" />],
  ['github', 'github.importTitle', <FolderGit2 key="github" size={17} />],
];

export interface CreateHost {
  /** Which entries there are doors for. */
  creatable: readonly CreateKind[];
  onCreate(kind: CreateKind, folderPath: string): void;
}

/**
 * `folder` is where the new thing goes, while `name` only serves the heading. The heading stands
 * even if no entry is left. With `creatable` as page and folder, the result is heading, page,
 * line, folder; with page alone, it is heading and page.
 */
export function createItems(folder: string, name: string, host: CreateHost, t: Translate): DriveMenuItem[] {
  const rows = (kinds: typeof MAKING): DriveMenuItem[] =>
    kinds
      .filter(([kind]) => host.creatable.includes(kind))
      .map(([kind, label, icon]) => ({
        id: `c-${kind}`,
        label: t(uploadWord(label)),
        ...(kind === 'ai' ? { hint: t('drive.createWithAiHint') } : {}),
        icon,
        // The folder is bound when the menu is built, so a menu that is still open keeps making
        // things in that folder.
        onSelect: () => host.onCreate(kind, folder),
      }));
  const [making, bringing] = [rows(MAKING), rows(BRINGING)];
  // The line parts two groups, so it is drawn only if both have entries. Otherwise it would hang
  // at the top or the end.
  const line = making.length > 0 && bringing.length > 0 ? [{ separator: true }] : [];
  return [{ header: createHeading(name, t) }, ...making, ...line, ...bringing];
}

/**
 * The menu keeps no state of its own: checks and labels are worked out from this, and each choice
 * goes back through the callbacks in it.
 */
interface ViewMenuState extends Omit<Arrangement, 'mapAllowed'> {
  /** The views offered on a phone, where the switch has no room; none elsewhere. */
  views: readonly ViewMode[];
}

const SORTS: [SortKey, string][] = [
  ['updated', 'drive.sortUpdated'],
  ['name', 'drive.sortName'],
  ['created', 'drive.sortCreated'],
];

/**
 * With no `views`, their heading and the line after them go as well, and the menu begins with the
 * sorting.
 */
export function viewMenu(state: ViewMenuState, t: Translate): DriveMenuItem[] {
  const { view, views, sort, showAll } = state;
  const viewRows = views.map((mode): DriveMenuItem => {
    const Icon = VIEW_ICONS[mode];
    return {
      id: `view-${mode}`,
      label: t(VIEW_LABELS[mode]),
      icon: <Icon size={17} />,
      checked: mode === view,
      onSelect: () => state.onView(mode),
    };
  });
  return [
    ...(viewRows.length > 0 ? [{ header: t('drive.viewAs') }, ...viewRows, { separator: true }] : []),
    { header: t('drive.sortBy') },
    ...SORTS.map(([key, label]) => ({
      id: `sort-${key}`,
      label: t(label),
      checked: sort.key === key,
      onSelect: () => state.onSort(key),
    })),
    { separator: true },
    {
      id: 'dir',
      label: t(sort.direction === 1 ? 'drive.sortAscending' : 'drive.sortDescending'),
      // Hands over the key that is already in force, the same call that the checked sort row
      // makes. The new direction isn't passed along, so it is up to `onSort` to work it out.
      onSelect: () => state.onSort(sort.key),
    },
    { separator: true },
    {
      id: 'hidden',
      label: t('tree.showAllFiles'),
      checked: showAll,
      // Passes the wanted state and not a mere request to switch. It is taken from `showAll` as it
      // was when the menu was built.
      onSelect: () => state.onShowAll(!showAll),
    },
  ];
}

/** The choices of one filter chip. */
export function filterItems(
  which: 'type' | 'time',
  choose: (part: Partial<Filters>) => void,
  t: Translate,
): DriveMenuItem[] {
  // The label's key is put together from the value, so a new filter value also needs its words
  // under `drive.filter.`. Choosing hands over a part with one field, such as `type` alone, which
  // says nothing about the other filter.
  return (which === 'type' ? TYPE_FILTERS : TIME_FILTERS).map((value) => ({
    id: `filter-${value}`,
    label: t(`drive.filter.${value}`),
    onSelect: () => choose({ [which]: value }),
  }));
}
