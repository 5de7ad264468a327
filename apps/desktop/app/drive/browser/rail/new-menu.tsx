// The rail's New menu: a row for each kind of thing, which makes it in its first way and holds the other ways beside it.
import {
  FolderGit2,
  FolderPlus,
  LayoutTemplate,
  type LucideIcon,
  PenLine,
  Sparkles,
  SquareDashed,
  Upload,
} from 'lucide-react';
import { KindTile } from '../../../core/kinds/kind-tiles.tsx';
import type { CreateKindKey } from '../../../core/kinds/kinds.ts';
import type { DriveMenuItem } from '../../../core/kit/menus/menu-rows.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { uploadWord } from '../../../core/words/upload-word.ts';
import { videoKind } from '../menu/video-kind.ts';
import { type CreateDoor, type CreateDoorHost, doorHandler, hasDoor } from './create-doors.ts';

export interface NewMenuHost extends CreateDoorHost {
  canCreateHere: boolean;
  aiBusy: boolean;
  videoExplainerIsNew?: boolean;
}

/** The ways to make a thing; a door's name ends in its way. */
const WAYS = { blank: SquareDashed, ai: Sparkles, cowrite: PenLine, template: LayoutTemplate };

const KINDS: [kind: string, tile: CreateKindKey, doors: CreateDoor[]][] = [
  ['doc', 'document', ['doc-blank', 'doc-ai', 'doc-cowrite', 'doc-template']],
  ['deck', 'presentation', ['deck-blank', 'deck-ai', 'deck-cowrite', 'deck-template']],
  ['sheet', 'sheet', ['sheet-blank', 'sheet-ai']],
  ['webpage', 'webpage', ['webpage-ai']],
  ['form', 'form', ['form-ai']],
  ['images', 'image', ['images-ai']],
  ['audio', 'audio', ['audio-ai']],
];

const BRINGING: [door: CreateDoor, label: string, icon: LucideIcon][] = [
  ['templates', 'nav.new.templates', LayoutTemplate],
  ['folder', 'nav.new.folder', FolderPlus],
  ['upload', 'drive.uploadFiles', Upload],
  ['github', 'github.importTitle', FolderGit2],
];

/** Only the doors that the host has. */
export function newMenuRows(host: NewMenuHost, t: Translate): DriveMenuItem[] {
  const kinds = KINDS.flatMap(([kind, tile, doors]): DriveMenuItem[] => {
    const choices = doors.filter((door) => hasDoor(host, door)).map((door) => choiceRow(door, host, t));
    const row = { id: `new-${kind}`, label: t(`nav.new.${kind}`), icon: <KindTile kind={tile} size={20} /> };
    if (choices.length > 1) return [firstChoiceRow(row, choices)];
    return choices.map((only) => ({
      ...only,
      ...row,
      badge: only.id?.endsWith('-ai') ? t('nav.new.byAi') : undefined,
    }));
  });
  const bringing = BRINGING.filter(([door]) => hasDoor(host, door)).map(([door, label, Icon]) => ({
    id: `new-${door}`,
    label: t(uploadWord(label)),
    icon: <Icon size={17} />,
    disabled: !host.canCreateHere,
    onSelect: doorHandler(host, door),
  }));
  // Else nobody would know why the rows of Vyr are grey.
  const isWaiting = host.aiBusy && host.canCreateHere && KINDS.some(([, , doors]) => doors.some(isVyrs(host)));
  const busy = isWaiting ? [{ id: 'new-busy', note: true, label: t('aiStatus.busy') }] : [];
  const making = [...busy, ...kinds, ...videoRow(host, t)];
  return [...making, ...(making.length > 0 && bringing.length > 0 ? [{ separator: true }] : []), ...bringing];
}

function isVyrs(host: NewMenuHost): (door: CreateDoor) => boolean {
  return (door) => /-(?:ai|cowrite)$/.test(door) && hasDoor(host, door);
}

function choiceRow(door: CreateDoor, host: NewMenuHost, t: Translate): DriveMenuItem {
  const way = door.split('-')[1] as keyof typeof WAYS;
  const Icon = WAYS[way];
  return {
    id: door,
    label: t(`nav.way.${way}`),
    icon: <Icon size={17} />,
    disabled: choiceDisabled(way === 'ai' || way === 'cowrite' ? 'ai' : 'none', host),
    onSelect: doorHandler(host, door),
  };
}

function videoRow(host: NewMenuHost, t: Translate): DriveMenuItem[] {
  const offered = { aiExplainer: hasDoor(host, 'video-ai'), slidesVideo: hasDoor(host, 'video-slides') };
  const kind = videoKind(offered);
  if (!kind) return [];
  const choices = kind.choices.map(({ id, door, label, hint, how, needs }) => {
    const Icon = WAYS[how];
    return {
      id,
      label: t(label),
      hint: t(hint),
      icon: <Icon size={17} />,
      disabled: choiceDisabled(needs, host),
      onSelect: doorHandler(host, door),
    };
  });
  const videoRowIsNew = offered.slidesVideo || host.videoExplainerIsNew;
  const badge = videoRowIsNew ? t('drive.newBadge') : undefined;
  return [
    firstChoiceRow(
      { id: kind.id, label: t(kind.label), icon: <KindTile kind="explainer" size={20} />, badge },
      choices,
    ),
  ];
}

/** The row itself does what its first choice does, unless that can't be had now. */
function firstChoiceRow(row: DriveMenuItem, choices: DriveMenuItem[]): DriveMenuItem {
  const [first] = choices;
  const disabled = choices.every((choice) => choice.disabled);
  return {
    ...row,
    submenu: choices,
    firstIsDefault: true,
    disabled,
    onSelect: first?.disabled ? undefined : first?.onSelect,
  };
}

function choiceDisabled(needs: 'ai' | 'none', { canCreateHere, aiBusy }: NewMenuHost): boolean {
  return !canCreateHere || (needs === 'ai' && aiBusy);
}
