// The insert palette as the toolbar opens it: the menus' commands, with the toolbar's own steps for some of them.

import { CalendarClock, ChartNoAxesCombined, Clapperboard } from 'lucide-react';
import { type ReactNode, useEffect } from 'react';
import { elementCallId } from '#shared/device-ai/routing/call-ids.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { elementKindFromWord } from '#shared/page/making/element-kinds.ts';
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { isPhone } from '../../core/kit/use-phone.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { runMenuItem } from '../../editor/menus/menu-item.ts';
import { openMenus } from '../../editor/menus/open-menus.ts';
import { useMenuItems } from '../../editor/menus/use-menu-items.ts';
import { GalleryIcon, QrIcon } from '../icons/insert-icons.tsx';
import { INSERT_SECTIONS, insertGroups } from '../palette/catalogue.tsx';
import { InsertPalette } from '../palette/insert-palette.tsx';
import { QrPicker, type QrTargetOption } from '../palette/qr-picker.tsx';
import { arrangeBySections, type InsertItem } from '../palette/sections.ts';
import { InsertSubPanel } from '../palette/sub-panel.tsx';
import type { MediaKind } from './media-uploads.ts';
import type { FieldKeys } from './type-ahead.ts';

/**
 * The optional callbacks also decide what is listed: without one, its entry is left out of the
 * palette.
 */
export interface PaletteSheetProps {
  fieldKeys: FieldKeys;
  /** The page has opened it, and keeps the keyboard. */
  fromPage: boolean;
  /**
   * Held by the toolbar, so letters typed while this sheet is still loading are already in it at
   * the first render.
   */
  query: string;
  onQuery(query: string): void;
  onClose(): void;
  /** Runs before anything is put into the page. */
  closeInsert(): void;
  sendAction(command: CommandName, value?: string): void;
  /**
   * `leave` is what the panel calls when it is done. Here that leads back to the list and leaves
   * the palette open.
   */
  mediaPanel(kind: MediaKind, leave: () => void): ReactNode;
  /** Opens the gallery of media instead of the panels. */
  openGallery?(kind: MediaKind): void;
  qrOptions: readonly QrTargetOption[];
  onQr(url: string): void;
  insertGallery?(): void;
  chooseLiveData?(): void;
  insertBooking?(): void;
  chooseExplainer?(): void;
}

/**
 * From an entry's key in the catalogue to the kind of media that the toolbar's callbacks expect.
 */
const MEDIA = { 'insert.picture': 'image', 'insert.video': 'video', 'insert.sound': 'audio' } as const;

/**
 * Takes the menus' groups, changes the entries that need a further step, adds the toolbar's own,
 * and hands the arranged whole to InsertPalette.
 */
export function PaletteSheet(props: PaletteSheetProps): ReactNode {
  const { fieldKeys, fromPage, closeInsert, sendAction, mediaPanel, openGallery } = props;
  const { searchField } = fieldKeys;
  const { t } = useTranslation();
  const menus = useMenuItems();
  const deps = useStore(openMenus, (open) => open?.deps);
  useEffect(() => {
    // On a touch screen, focusing the field would bring up the on-screen keyboard over the list.
    const takesKeyboard = !fromPage && !isTouched();
    // Once the sheet has its place and is shown.
    const timer = setTimeout(() => {
      // Read inside the timer, when the field has been mounted.
      const field = searchField.current;
      if (takesKeyboard) field?.focus();
      // Behind what was typed before it was there.
      if (takesKeyboard) field?.setSelectionRange(field.value.length, field.value.length);
      // Comes after the focus and the caret are set, and also runs when the field didn't take the
      // keyboard.
      fieldKeys.arrive();
    });
    // A sheet closed before the timer fires must not pull the focus to itself.
    return () => clearTimeout(timer);
  }, [fromPage, searchField, fieldKeys]);

  // Runs when a plain menu entry is chosen. `act` is replaced by the toolbar's `sendAction`, so
  // the command takes the same way out as the toolbar's own inserts.
  const groups = insertGroups(t, menus, (item) => {
    closeInsert();
    if (deps) runMenuItem(item, { ...deps, act: sendAction });
  });
  const own: InsertItem[] = [];
  if (props.qrOptions.length)
    own.push({
      key: 'qr',
      label: t('insert.label.qr'),
      icon: <QrIcon />,
      // An entry must have a handler, but here the choice is made in the panel.
      onClick() {},
      panel: (back) => <QrPicker t={t} options={props.qrOptions} onPick={props.onQr} onBack={back} />,
    });
  if (props.insertGallery)
    own.push({
      key: 'gallery',
      label: t('toolbar.pageGallery'),
      icon: <GalleryIcon />,
      onClick: props.insertGallery,
    });
  if (props.chooseLiveData)
    own.push({
      key: 'liveData',
      label: t('toolbar.liveData'),
      icon: <ChartNoAxesCombined size={18} aria-hidden="true" />,
      onClick: props.chooseLiveData,
    });
  if (props.insertBooking)
    own.push({
      key: 'booking',
      label: t('toolbar.bookings'),
      icon: <CalendarClock size={18} aria-hidden="true" />,
      onClick: props.insertBooking,
    });
  if (props.chooseExplainer)
    own.push({
      key: 'explainer',
      label: t('motionInsert.palette'),
      icon: <Clapperboard size={18} aria-hidden="true" />,
      onClick: props.chooseExplainer,
    });
  // `withStep` is a function declaration further down, and is hoisted, so it can be used here.
  const withSteps = groups.map((group) => ({ ...group, items: group.items.map(withStep) }));
  const arranged = arrangeBySections([...withSteps, { id: 'own', label: '', items: own }], INSERT_SECTIONS, t);

  // Returns a changed copy for media and tables, and the same item for the rest. The gallery is
  // tried first, so the media panel is only for a shell that has none.
  function withStep(item: InsertItem): InsertItem {
    // The cast only quiets the type checker: a key that isn't in MEDIA gives undefined and falls
    // through.
    const kind = MEDIA[item.key as keyof typeof MEDIA];
    if (kind && openGallery) return { ...item, onClick: () => openGallery(kind) };
    if (kind) {
      // `back` serves both the heading's button and the panel's own closing.
      const panel = (back: () => void) => (
        <InsertSubPanel t={t} title={item.label} onBack={back}>
          {mediaPanel(kind, back)}
        </InsertSubPanel>
      );
      return { ...item, panel };
    }
    if (item.key !== 'insert.table') return item;
    const pickSize = (rows: number, columns: number) => {
      closeInsert();
      // Rows come first: three rows by four columns is sent as "3x4".
      sendAction('insertTable', `${rows}x${columns}`);
    };
    return { ...item, pickSize };
  }

  return (
    <InsertPalette
      groups={arranged}
      query={props.query}
      onQuery={props.onQuery}
      onClose={props.onClose}
      searchField={searchField}
      floats={!isPhone()}
      hint={isVyrs(props.query) ? t('insert.vyrMakes', { query: props.query.trim() }) : undefined}
    />
  );
}

/** Whether the page's own menu makes it. On a touch screen, this sheet stands in its place. */
function isVyrs(query: string): boolean {
  const kind = elementKindFromWord(query)?.kind;
  // All three must hold for the hint: the query names a kind of element, the pointer is a fine
  // one, and the call for that kind is on offer.
  return kind !== undefined && !isTouched() && aiCallOffered(elementCallId(kind));
}

/**
 * Asked anew at each call, so a change of the main pointer counts from the next render or effect.
 */
function isTouched(): boolean {
  return matchMedia('(pointer: coarse)').matches;
}
