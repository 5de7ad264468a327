// Turns the plan of an item's menu into its rows.

import {
  Copy,
  Download,
  Ellipsis,
  ExternalLink,
  Eye,
  FileArchive,
  FilePlus,
  FolderInput,
  FolderPlus,
  Globe,
  GlobeLock,
  History,
  Info,
  type LucideIcon,
  MessageSquareText,
  Pencil,
  Plus,
  RotateCcw,
  Share2,
  Sparkles,
  SquareCheck,
  Star,
  Trash2,
  Upload,
} from 'lucide-react';
import type { DriveMenuItem } from '../../../core/kit/menus/menu-rows.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { uploadWord } from '../../../core/words/upload-word.ts';
import type { DriveItem } from '../../model/drive-item.ts';
import type { ActionGroup, PlanEntry, RowAction } from './row-menu-plan.ts';

/** What runs each action. An action without one has no screen yet and is not offered. */
export type RowActions = Partial<Record<RowAction, (item: DriveItem) => void>> & {
  /** Whether "ai", or "share", is for this item; without it, for all. */
  hasAi?(item: DriveItem): boolean;
  hasShare?(item: DriveItem): boolean;
};

/** The two entries of a file that is an explainer video of the person's. */
export interface ExplainerMenu {
  isExplainer(path: string): boolean;
  onExport(path: string, name: string): void;
  onInsert(path: string, name: string): void;
}

const LOOK: Record<RowAction | ActionGroup['group'], [label: string, icon: LucideIcon]> = {
  restore: ['drive.restore', RotateCcw],
  move: ['tree.moveTo', FolderInput],
  open: ['drive.open', ExternalLink],
  preview: ['tree.preview', Eye],
  ai: ['drive.changeWithAi', Sparkles],
  share: ['tree.share', Share2],
  publish: ['tree.publish', Globe],
  responses: ['drive.responses', MessageSquareText],
  'new-page-in': ['drive.newBlankPage', FilePlus],
  'new-folder-in': ['tree.newFolder', FolderPlus],
  'upload-in': ['drive.uploadFiles', Upload],
  copy: ['tree.copy', Copy],
  'xws-copy': ['drive.copyToWorkspace', Copy],
  zip: ['drive.downloadZip', FileArchive],
  history: ['drive.versionHistory', History],
  select: ['drive.select', SquareCheck],
  info: ['drive.details', Info],
  unpub: ['tree.unpublish', GlobeLock],
  rename: ['tree.rename', Pencil],
  star: ['drive.star', Star],
  download: ['tree.download', Download],
  trash: ['tree.moveToTrash', Trash2],
  'new-in': ['drive.newInFolder', Plus],
  more: ['tree.more', Ellipsis],
};

/** On a phone there is no room beside a row: with `isSheet`, what a group holds stands below its name. */
export function rowMenuRows(
  plan: PlanEntry[],
  item: DriveItem,
  actions: RowActions,
  t: Translate,
  { explainer, isSheet }: { explainer?: ExplainerMenu | null; isSheet?: boolean } = {},
): DriveMenuItem[] {
  const rowOf = (entry: RowAction): DriveMenuItem[] => {
    const run = actions[entry];
    const isFor = entry === 'ai' ? actions.hasAi : entry === 'share' ? actions.hasShare : undefined;
    if (!run || isFor?.(item) === false) return [];
    const key = entry === 'star' && item.starred ? 'drive.unstar' : LOOK[entry][0];
    return [
      {
        ...looks(entry, t(uploadWord(key))),
        danger: entry === 'trash' || entry === 'unpub',
        onSelect: () => run(item),
      },
    ];
  };
  const rows = plan.flatMap((entry): DriveMenuItem[] => {
    if (entry === 'sep') return [{ separator: true }];
    if (typeof entry === 'string') return rowOf(entry);
    const submenu = entry.actions.flatMap(rowOf);
    if (submenu.length < 2) return submenu;
    const name = t(LOOK[entry.group][0]);
    if (!isSheet) return [{ ...looks(entry.group, name), submenu }];
    return [{ header: name }, ...submenu.map((row) => ({ ...row, indent: true }))];
  });
  if (explainer && item.type === 'file' && !plan.includes('restore') && explainer.isExplainer(item.path)) {
    const place = rows.findIndex((row) => row.separator);
    rows.splice(place === -1 ? rows.length : place, 0, ...explainerRows(explainer, item, t));
  }
  return withoutIdleSeparators(rows);
}

function explainerRows(explainer: ExplainerMenu, { path, name }: DriveItem, t: Translate): DriveMenuItem[] {
  return [
    { separator: true },
    {
      id: 'motion-mp4',
      label: t('motionExport.downloadMp4'),
      icon: <Download size={17} />,
      onSelect: () => explainer.onExport(path, name),
    },
    {
      id: 'motion-insert',
      label: t('motionInsert.intoPage'),
      icon: <Plus size={17} />,
      onSelect: () => explainer.onInsert(path, name),
    },
  ];
}

function looks(id: RowAction | ActionGroup['group'], label: string): DriveMenuItem {
  const Icon = LOOK[id][1];
  return { id, label, icon: <Icon size={17} /> };
}

/** None at either end, and never two in a row. */
function withoutIdleSeparators(rows: DriveMenuItem[]): DriveMenuItem[] {
  return rows.filter((row, place) => {
    if (!row.separator) return true;
    return place > 0 && !rows[place - 1]!.separator && rows.slice(place).some((later) => !later.separator);
  });
}
