// The menu of the found files that are picked.
import type { KeyboardEvent, ReactNode } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { FileApp } from '#shared/teammate/records/mine.ts';
import { DriveMenu } from '../../../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../../../core/kit/menus/menu-rows.ts';
import { usePhone } from '../../../core/kit/use-phone.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { MenuPlace } from '../panel/menu-place.ts';
import { type ResultAct, type ResultMenuCaps, type ResultMenuItem, resultMenu } from './menu-items.ts';

export interface ResultMenuProps {
  t: Translate;
  place: MenuPlace;
  caps: ResultMenuCaps;
  /** The programs that could open the first file. */
  apps?: (() => Promise<FileApp[]>) | undefined;
  /** Whether the file stands on the first page; without it, none can. */
  pin?: { isOn: boolean; toggle(): void } | undefined;
  /** Into a folder of the person's choice. */
  onPlace?: ((op: 'copy' | 'move') => void) | undefined;
  onPick(act: ResultAct, appId?: string): void;
  onClose(): void;
}

const log = createLogger('summon');

export function ResultMenu({
  t,
  place,
  caps,
  apps,
  pin,
  onPlace,
  onPick,
  onClose,
}: ResultMenuProps): ReactNode {
  // Turns the rows from `resultMenu` into those of the shared menu and adds what depends on the
  // panel: programs, placing and pinning. It decides nothing about the acts themselves but reports
  // them through `onPick`, `onPlace` and `pin.toggle`.
  const { refs, at, from } = place;
  const items = resultMenu(refs.length, caps);
  // The key is the first file when the menu has an "openWith" row, and null otherwise, as with
  // three picked files.
  const found = useAnswer(
    'apps of a file',
    items.some(({ id }) => id === 'openWith') ? refs[0]! : null,
    read,
    '',
  );
  const isSheet = usePhone();
  // One item can become several rows: a separator before it, or a header with the programs below.
  const rows = items.flatMap((item): DriveMenuItem[] => {
    const line = item.sep ? [{ id: `before-${item.id}`, separator: true }] : [];
    const label = labelOf(t, item, refs.length);
    if (item.id !== 'openWith') return [...line, { id: item.id, label, onSelect: () => onPick(item.id) }];
    // Null stands for an answer that isn't there yet, which `appRows` words differently from an
    // empty list.
    const programs = appRows(found.answer ?? null);
    // A menu from the bottom edge has no room for another one beside it.
    return isSheet
      ? [{ id: item.id, header: label }, ...programs]
      : [{ id: item.id, label, submenu: programs }];
  });
  if (onPlace) {
    rows.push(
      { id: 'before-place', separator: true },
      { id: 'copy-to', label: t('teammate.w3.finds.copyTo'), onSelect: () => onPlace('copy') },
      { id: 'move-to', label: t('teammate.w3.finds.moveTo'), onSelect: () => onPlace('move') },
    );
  }
  // Pinning is for one file, though `pin` is given for the first of several, too.
  if (pin && refs.length === 1) {
    const label = t(pin.isOn ? 'teammate.w3.finds.unpin' : 'teammate.w3.finds.pin');
    rows.push({ id: 'before-pin', separator: true }, { id: 'pin', label, onSelect: pin.toggle });
  }
  return (
    // None of its keys is for what lies below.
    <div
      onKeyDown={(event) => event.stopPropagation()}
      onKeyDownCapture={holdTab}
      onKeyUp={holdMenuKey}
      onClick={(event) => event.stopPropagation()}
    >
      <DriveMenu
        items={rows}
        anchor={{ ...at, trigger: from }}
        label={t('teammate.w3.summon.menu.label')}
        onClose={onClose}
      />
    </div>
  );

  // Doesn't reject: a missing `apps` and a failed call both give an empty list, so the menu says
  // that there are no programs instead of reading on without end.
  async function read(): Promise<FileApp[]> {
    try {
      return (await apps?.()) ?? [];
    } catch (error) {
      log.warn('[result-menu] apps not read', { code: errCode(error) });
      return [];
    }
  }

  function appRows(known: readonly FileApp[] | null): DriveMenuItem[] {
    // Null and an empty list both give a single note, so the submenu isn't left blank.
    if (!known?.length) {
      const words = known ? 'teammate.w3.summon.menu.noApps' : 'teammate.w3.summon.menu.readingApps';
      return [{ id: 'no-apps', note: true, label: t(words) }];
    }
    return known.map(({ id, name }) => ({
      id: `app-${id}`,
      label: name,
      // The program's id travels as the second argument, and `PanelMenu` hands it to the host's
      // `openWith`.
      onSelect: () => onPick('openWith', id),
    }));
  }
}

/**
 * Hung on the capture phase, so it runs before the handlers of the menu inside. Tab neither moves
 * the focus out of the menu nor reaches those handlers.
 */
function holdTab(event: KeyboardEvent): void {
  if (event.key !== 'Tab') return;
  event.preventDefault();
  event.stopPropagation();
}

function labelOf(t: Translate, { id }: ResultMenuItem, n: number): string {
  switch (id) {
    case 'open':
      return n > 1 ? t('teammate.w3.summon.menu.openN', { n }) : t('teammate.w3.summon.menu.open');
    case 'copy':
      return n > 1 ? t('teammate.w3.summon.menu.copyN', { n }) : t('teammate.w3.summon.menu.copy');
    case 'reveal':
      return t('teammate.w3.summon.reveal');
    case 'sendTo':
      return t('teammate.w3.summon.preview.sendTo');
    default:
      // Left for `openWith` and `quickLook`, whose ids are part of the key of their words.
      // Renaming such an id needs the words renamed with it.
      return t(`teammate.w3.summon.menu.${id}`);
  }
}

/** Some systems open their own menu when the menu key is let go. */
function holdMenuKey(event: KeyboardEvent): void {
  // Matches F10 with or without Shift, since Shift may already be up when F10 is let go.
  if (event.key === 'ContextMenu' || event.key === 'F10') event.preventDefault();
}
