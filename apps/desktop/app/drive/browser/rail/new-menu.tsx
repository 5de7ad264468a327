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
import { CREATE_KINDS, type CreateKindKey, KIND_NAMES } from '../../../core/kinds/kinds.ts';
import type { DriveMenuItem } from '../../../core/kit/menus/menu-rows.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { uploadWord } from '../../../core/words/upload-word.ts';
import { videoKind } from '../menu/video-kind.ts';
import { type CreateDoor, type CreateDoorHost, doorHandler, hasDoor, type Way } from './create-doors.ts';

export interface NewMenuHost extends CreateDoorHost {
  canCreateHere: boolean;
  aiBusy: boolean;
  videoExplainerIsNew?: boolean;
}

/** In their order. A door's name ends in its way. */
const WAYS: Record<Way, LucideIcon> = {
  blank: SquareDashed,
  ai: Sparkles,
  cowrite: PenLine,
  template: LayoutTemplate,
};

const BRINGING: [door: CreateDoor, label: string, icon: LucideIcon][] = [
  ['templates', 'nav.new.templates', LayoutTemplate],
  ['folder', 'nav.new.folder', FolderPlus],
  ['upload', 'drive.uploadFiles', Upload],
  ['github', 'github.importTitle', FolderGit2],
];

/** Only the doors that the host has. */
export function newMenuRows(host: NewMenuHost, t: Translate): DriveMenuItem[] {
  // A film says more about its ways.
  const others = CREATE_KINDS.filter((kind) => kind !== 'explainer');
  const kinds = others.flatMap((kind) => kindRow(kind, host, t));
  const bringing = BRINGING.filter(([door]) => hasDoor(host, door)).map(([door, label, Icon]) => ({
    id: `new-${door}`,
    label: t(uploadWord(label)),
    icon: <Icon size={17} />,
    disabled: !host.canCreateHere,
    onSelect: doorHandler(host, door),
  }));
  // Else nobody would know why the rows of Vyr are grey.
  const isWaiting =
    host.aiBusy && host.canCreateHere && others.some((kind) => doorsOf(kind, host).some(isVyrs));
  const busy = isWaiting ? [{ id: 'new-busy', note: true, label: t('aiStatus.busy') }] : [];
  const making = [...busy, ...kinds, ...videoRow(host, t)];
  return [...making, ...(making.length > 0 && bringing.length > 0 ? [{ separator: true }] : []), ...bringing];
}

function kindRow(kind: CreateKindKey, host: NewMenuHost, t: Translate): DriveMenuItem[] {
  const name = KIND_NAMES[kind].door;
  const choices = doorsOf(kind, host).map((door) => choiceRow(door, host, t));
  const row = { id: `new-${name}`, label: t(`nav.new.${name}`), icon: <KindTile kind={kind} size={20} /> };
  if (choices.length > 1) return [firstChoiceRow(row, choices)];
  return choices.map((only) => ({
    ...only,
    ...row,
    badge: only.id?.endsWith('-ai') ? t('nav.new.byAi') : undefined,
  }));
}

function doorsOf(kind: CreateKindKey, host: NewMenuHost): CreateDoor[] {
  const ways = Object.keys(WAYS) as Way[];
  return ways.map((way) => `${KIND_NAMES[kind].door}-${way}` as const).filter((door) => hasDoor(host, door));
}

function isVyrs(door: CreateDoor): boolean {
  return /-(?:ai|cowrite)$/.test(door);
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
