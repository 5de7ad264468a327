// The tools over an open page that put something new into it. They never touch the page: each choice becomes an action that
// the shell takes or hands on.
import { ChevronDown, Plus } from 'lucide-react';
import { type MouseEvent, type ReactNode, Suspense, useCallback, useEffect, useRef, useState } from 'react';
import { segmentsOf } from '#shared/files/drive-path.ts';
import type { ElementSelectionDTO } from '#shared/frame/element-selection.ts';
import type { CommandName, ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { useStore } from '../../core/store.ts';
import { DOC_INSERT_CLOSED_EVENT, DOC_INSERT_RETURN_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { thisOpening } from '../../editor/frame/page-opening.ts';
import { styleOnce } from '../../editor/popup/popup-styles.ts';
import { onDocUi } from '../../editor/reports/frame-reports.ts';
import { pageState } from '../../editor/reports/page-state.ts';
import { sendFromPress } from '../../editor/view/keyboard-return.ts';
import { BarButton } from '../bar/bar-button.tsx';
import { BarMenu } from '../bar/bar-menu.tsx';
import { BarPopover } from '../bar/bar-popover.tsx';
import { EquationEditorHost, useEquationDoors } from '../equation/equation-host.tsx';
import { QrIcon } from '../icons/insert-icons.tsx';
import { ButtonPrompt } from './button-prompt.tsx';
import { DatasetMenu } from './dataset-menu.tsx';
import { EditToggle } from './edit-toggle.tsx';
import { LinkField } from './link-field.tsx';
import { MediaPanel } from './media-panel.tsx';
import { type MediaKind, storeMedia } from './media-uploads.ts';
import { type MoreInsert, MoreMenu } from './more-menu.tsx';
import { useOwnInserts } from './own-inserts.ts';
import { hasPublicAddress, qrTargets } from './qr-targets.ts';
import css from './toolbar.css?inline';
import { typedInto, useFieldKeys, useTypeAhead } from './type-ahead.ts';

/**
 * Loaded when first shown. Until then Suspense draws nothing, which is why the toolbar looks after
 * the keys typed in between.
 */
const PaletteSheet = lazyNamed(() => import('./palette-sheet.tsx'), 'PaletteSheet');
const CharactersDialog = lazyNamed(
  () => import('../tools/characters/characters-dialog.tsx'),
  'CharactersDialog',
);

/** What the shell hands to the toolbar. */
export interface ToolbarShell {
  /**
   * Needed by the dataset menu alone.
   */
  currentWorkspaceId?: string;
  /** The page is a document. */
  isDocShell: boolean;
  /**
   * When false, the insert button is disabled, typing in the page doesn't open the palette, and
   * the menus lose the inserts in `offered`. The More button stays usable.
   */
  insertEnabled: boolean;
  /**
   * The toolbar reads neither this nor the next three itself. They reach EditToggle with the
   * spread props.
   */
  isTouchDevice: boolean;
  mobileEditingEngaged: boolean;
  editActive: boolean;
  previewMode: boolean;
  /**
   * The way out for every insert: the toolbar describes the change and leaves carrying it out to
   * the receiver.
   */
  onToolbarAction(action: ToolbarAction): void;
  onTogglePreview(): void;
  onToggleMobileEditing?(): void;
  /**
   * When given, it replaces the picture, film and sound panels in both the palette and the More
   * menu.
   */
  onOpenMediaGallery?(kind: MediaKind): void;
  /** Shows the explainers whose film can go into the page. */
  onChooseExplainer?(): void;
}

export interface ToolbarProps extends ToolbarShell {
  filePath?: string;
  canEdit: boolean;
  /** The page is a presentation. */
  isDeck?: boolean;
}

/**
 * One is open at a time. 'palette' belongs to the insert button, and all the others count as part
 * of the More menu.
 */
type Panel = 'palette' | 'more' | 'link' | MediaKind | 'button' | 'qr' | 'datasets';

interface Opened {
  panel: Panel;
  /**
   * The element that the popover is placed by. It stays the same when a pick in the More menu
   * swaps the panel.
   */
  anchor: Element;
  /**
   * Opened from the keyboard and not by a pointer.
   */
  byKey: boolean;
  /** The page has asked for it, and keeps the keyboard. */
  fromPage?: boolean;
}

/** Both are offered as soon as the program has the screens that they lead to. */
const BOOKING_LAUNCHED = true;
const LIVE_DATA_LAUNCHED = true;

const NONE: ReadonlySet<MoreInsert> = new Set();

const MEDIA_COMMANDS = { image: 'insertImage', video: 'insertVideo', audio: 'insertAudio' } as const;

const ensureToolbarStyles = styleOnce('lx-insert-toolbar-css', css);
const log = createLogger('toolbar');

/**
 * Holds the state for all the panels: which one is open, the palette's query and the running
 * uploads. Choices come together in `insert`, which closes first and then sends. Uploads are the
 * exception, as they finish later and must look at where the person is by then.
 */
export function Toolbar(props: ToolbarProps): ReactNode {
  const { filePath, canEdit, isDocShell, insertEnabled, onToolbarAction } = props;
  const { onOpenMediaGallery, onChooseExplainer } = props;
  ensureToolbarStyles();
  const { t } = useTranslation();
  // The commands that the open page reports as known to it. Several inserts are offered only if
  // theirs is among them.
  const commands = useStore(pageState, (page) => page.commands);
  const [opened, setOpened] = useState<Opened | null>(null);
  const [query, setQuery] = useState('');
  // Counts and not flags, as several files of one kind can be on their way at once.
  const [uploading, setUploading] = useState<Partial<Record<MediaKind, number>>>({});
  const [hasCharacters, setCharacters] = useState(false);
  // Taken once, at mount, so that an upload can ask after its wait whether that opening still
  // stands.
  const [page] = useState(thisOpening);
  // The query as of this moment. Two keys can come before a render, and the second must be added
  // to the first, not to the text of the last render.
  const typed = useRef('');
  const bar = useRef<HTMLDivElement>(null);
  const fieldKeys = useFieldKeys();
  useEquationDoors();
  // The page asks for the character dialog by a report, so no button in this bar opens it.
  useEffect(() => onDocUi(({ open }) => open === 'characters' && setCharacters(true)), []);

  // The palette may still be on its way: what is typed meanwhile is for its field, not for the page.
  const isAwaited = opened?.panel === 'palette' && !opened.fromPage;
  // Focus goes to the bar's first button, the insert button, whose key handler collects the
  // letters. Once the field exists, or on a touch screen, it is left where it is.
  useEffect(() => {
    const isTouched = matchMedia('(pointer: coarse)').matches;
    if (isAwaited && !isTouched && !fieldKeys.searchField.current)
      bar.current?.querySelector('button')?.focus();
  }, [isAwaited, fieldKeys]);

  // `value` is left out only when undefined. An empty string is still sent, as for a gallery when
  // no file is open.
  const sendAction = useCallback(
    (command: CommandName, value?: string) => {
      sendFromPress(() => onToolbarAction(value === undefined ? { command } : { command, value }));
    },
    [onToolbarAction],
  );
  const search = (text: string) => {
    typed.current = text;
    setQuery(text);
  };
  // Leaves without a choice. The page is told only if the palette was open, and isn't asked to
  // take the writing position back.
  const close = () => {
    if (opened?.panel === 'palette') sendWindowEvent(DOC_INSERT_CLOSED_EVENT);
    setOpened(null);
  };
  /** The person has chosen: what comes lands where they were writing. */
  const closeInsert = () => {
    sendWindowEvent(DOC_INSERT_RETURN_EVENT);
    sendWindowEvent(DOC_INSERT_CLOSED_EVENT);
    setOpened(null);
  };
  // The page hears of the return before the command goes out.
  const insert = (command: CommandName, value?: string) => {
    closeInsert();
    sendAction(command, value);
  };
  // Each opening starts with an empty query and no keys left over from the one before.
  const begin = (next: Opened) => {
    search('');
    fieldKeys.forget();
    setOpened(next);
  };
  const toggle =
    (panel: 'palette' | 'more') =>
    ({ currentTarget: anchor, detail }: MouseEvent) => {
      // A press on the button whose panel is open closes it. With the link field open, More closes
      // it, since both sides are "not the palette", while the insert button switches to the
      // palette.
      if (opened && (opened.panel === 'palette') === (panel === 'palette')) return close();
      // A click made with Enter or Space has a `detail` of 0, and one by a pointer has at least 1.
      begin({ panel, anchor, byKey: detail === 0 });
    };
  // Typing in the page can open the palette as well. The keyboard then stays in the page, and each
  // key arrives here to be added to the query.
  useTypeAhead({
    isOn: isDocShell && canEdit && insertEnabled,
    keys: fieldKeys,
    onOpen() {
      const anchor = bar.current?.querySelector('button');
      if (anchor) begin({ panel: 'palette', anchor, byKey: false, fromPage: true });
    },
    onKey: (key) => search(typedInto(typed.current, key)),
  });

  // A picture needs its alternative text, too, so its value is JSON with `src` and `alt`. Film and
  // sound send the bare address.
  const insertMedia = (kind: MediaKind, src: string, alt: string) =>
    insert(MEDIA_COMMANDS[kind], kind === 'image' ? JSON.stringify({ src, alt }) : src);
  // Runs on after its panel is closed. The state lives in the toolbar, so a panel opened again
  // still shows that a file is on its way.
  const upload = async (kind: MediaKind, file: File) => {
    // Works from the current state, not from the render that started the upload. With two pictures
    // the count goes 1, 2, 1, 0, and the panel shows as busy until 0.
    const count = (by: number) => setUploading((now) => ({ ...now, [kind]: (now[kind] ?? 0) + by }));
    count(1);
    try {
      const src = await storeMedia(kind, file, filePath);
      const value = kind === 'image' ? JSON.stringify({ src, alt: file.name }) : src;
      // Whoever writes somewhere else by now goes on there.
      if (page.isOpen() && isKeyboardFree()) sendAction(MEDIA_COMMANDS[kind], value);
      else onToolbarAction({ command: MEDIA_COMMANDS[kind], value });
      // Closes only the panel that the upload may have come from. A link field opened in the
      // meantime stays.
      setOpened((now) => (now?.panel === kind || now?.panel === 'palette' ? null : now));
    } catch (error) {
      const what = kind === 'image' ? 'image queue' : `${kind} upload`;
      log.warn(`[media-upload] ${what} failed`, String(error).slice(0, 160));
      showToast(t('toolbar.mediaUploadFailed'), { kind: 'error', code: 'upload_failed' });
    } finally {
      // In `finally`, so that a failed upload doesn't leave the panel busy for good.
      count(-1);
    }
  };
  // `leave` differs by place: from the More menu it closes the popover, from the palette it goes
  // back to the list. The selection is read while rendering, without subscribing to it.
  const mediaPanel = (kind: MediaKind, leave: () => void) => (
    <MediaPanel
      t={t}
      kind={kind}
      filePath={filePath}
      {...mediaOf(pageState.get().selected, kind)}
      isUploading={Boolean(uploading[kind])}
      onUpload={(file) => void upload(kind, file)}
      onInsert={(src, alt) => insertMedia(kind, src, alt)}
      onClose={leave}
    />
  );

  // Null when the page doesn't know the command or has no public address. Both options then have
  // empty addresses, the filter drops them, and QR codes aren't offered.
  const qr = commands.has('insertQrCode') && hasPublicAddress() ? qrTargets(filePath) : null;
  const qrOptions = [
    { key: 'page', title: t('toolbar.qrThisPage'), url: qr?.page ?? '' },
    { key: 'workspace', title: t('toolbar.qrWorkspaceHome'), url: qr?.workspace ?? '' },
  ].filter(({ url }) => url);
  const insertQr = async (url: string) => {
    // Loaded only when a code is wanted. The panel stays open until the block is built, because
    // `insert` closes it.
    const { buildQrCodeBlockHtml } = await import('../../exports/qr-block.ts');
    insert('insertQrCode', JSON.stringify({ html: buildQrCodeBlockHtml(url), url }));
  };
  const insertBooking = () => insert('insertBookingWidget');
  // The value is the first part of the file's path.
  const insertGallery = () => insert('insertGallery', segmentsOf(filePath ?? '')[0] ?? '');
  const chooseLiveData = () => {
    closeInsert();
    openOverlay('liveData');
  };
  const chooseExplainer = () => {
    closeInsert();
    onChooseExplainer?.();
  };
  // Undefined without a gallery in the shell. The palette and `pickMore` test for that to choose
  // between the gallery and the panels.
  const openGallery =
    onOpenMediaGallery &&
    ((kind: MediaKind) => {
      closeInsert();
      onOpenMediaGallery(kind);
    });

  // These six need nothing of the page. The rest join only when the page knows the command, the
  // screen is installed, or there is an address to point to, as each requires.
  const offered = new Set<MoreInsert>(['link', 'image', 'video', 'audio', 'button', 'datasets']);
  if (qrOptions.length) offered.add('qr');
  if (commands.has('insertGallery') && !isLocalContext()) offered.add('gallery');
  if (BOOKING_LAUNCHED && hasScreen('bookingDatasetPicker') && !isLocalContext()) offered.add('booking');
  if (LIVE_DATA_LAUNCHED && commands.has('insertLiveData') && hasScreen('liveData') && !isLocalContext())
    offered.add('liveData');
  // A deck is not put into a deck.
  if (!props.isDeck && commands.has('insertPresentation')) offered.add('presentation');
  // What needs no more input is done at once. Anything else swaps the panel and keeps the anchor:
  // 'link' turns the open More menu into the link field. If the popover has closed by then, `now
  // &&` keeps it closed.
  const pickMore = (name: MoreInsert) => {
    if (name === 'gallery') insertGallery();
    else if (name === 'booking') insertBooking();
    else if (name === 'liveData') chooseLiveData();
    else if (name === 'presentation') insert('insertPresentation');
    else if (openGallery && (name === 'image' || name === 'video' || name === 'audio')) openGallery(name);
    // It takes the place of the menu that led there.
    else setOpened((now) => now && { ...now, panel: name, byKey: false });
  };
  // The empty set withdraws the toolbar's inserts from the menus while inserting is off.
  useOwnInserts(insertEnabled ? offered : NONE, onChooseExplainer && chooseExplainer, (name) => {
    if (name !== 'qr') return pickMore(name);
    // Chosen in the menus, a QR code has no open popover to take over, so one is opened at the
    // More button.
    const anchor = bar.current?.querySelector('[data-testid="toolbar-more"]');
    if (anchor) begin({ panel: name, anchor, byKey: true });
  });

  // Functions, so that only the open panel is built. The Record type demands an entry for each
  // Panel.
  const panels: Record<Panel, () => ReactNode> = {
    palette: () => (
      <PaletteSheet
        fieldKeys={fieldKeys}
        fromPage={opened?.fromPage ?? false}
        query={query}
        onQuery={search}
        onClose={close}
        closeInsert={closeInsert}
        sendAction={sendAction}
        mediaPanel={mediaPanel}
        openGallery={openGallery}
        qrOptions={qrOptions}
        onQr={(url) => void insertQr(url)}
        insertGallery={offered.has('gallery') ? insertGallery : undefined}
        chooseLiveData={offered.has('liveData') ? chooseLiveData : undefined}
        insertBooking={offered.has('booking') ? insertBooking : undefined}
        chooseExplainer={onChooseExplainer && chooseExplainer}
      />
    ),
    more: () => (
      <MoreMenu
        t={t}
        offered={offered}
        canEdit={canEdit}
        hasText={!isDocShell}
        onPick={pickMore}
        sendAction={sendAction}
      >
        <EditToggle {...props} t={t} after={close} />
      </MoreMenu>
    ),
    link: () => <LinkField t={t} onClose={close} onInsert={(address) => insert('insertLink', address)} />,
    image: () => mediaPanel('image', close),
    video: () => mediaPanel('video', close),
    audio: () => mediaPanel('audio', close),
    button: () => (
      <ButtonPrompt
        t={t}
        filePath={filePath}
        onClose={close}
        onInsert={(target) => insert('insertButton', target)}
      />
    ),
    qr: () => (
      <BarMenu aria-label={t('toolbar.qrLinksTo')}>
        <h3 role="none" className="it-heading">
          {t('toolbar.qrLinksTo')}
        </h3>
        {qrOptions.map(({ key, title, url }) => (
          <button key={key} type="button" role="menuitem" onClick={() => void insertQr(url)}>
            <span className="eb-menu-ic" aria-hidden="true">
              <QrIcon />
            </span>
            <span className="it-address">
              {title}
              <small dir="ltr">{url}</small>
            </span>
          </button>
        ))}
      </BarMenu>
    ),
    datasets: () => (
      <DatasetMenu
        t={t}
        workspaceId={props.currentWorkspaceId}
        onPick={(value) => {
          // Opening a dataset puts nothing into the page, so this is a plain `close` and the
          // action goes straight to the shell.
          close();
          onToolbarAction({ command: 'openDatasetView', value });
        }}
        onManage={
          hasScreen('datasets')
            ? () => {
                close();
                onToolbarAction({ command: 'openDatasets' });
              }
            : undefined
        }
      />
    ),
  };

  // Decides which of the two buttons shows as expanded, and the popover's label and class.
  const isPalette = opened?.panel === 'palette';
  return (
    <div ref={bar} className="it-bar" data-testid="insert-toolbar">
      <BarButton
        icon={<Plus size={17} />}
        word={t('insert.title')}
        label={t('insert.title')}
        className="it-insert"
        data-testid="toolbar-insert"
        aria-haspopup="dialog"
        aria-expanded={isPalette}
        disabled={!canEdit || !insertEnabled}
        onClick={toggle('palette')}
        onKeyDown={(event) => {
          // The field takes the keyboard a moment after it is there.
          if (!isAwaited || event.ctrlKey || event.metaKey || event.altKey) return;
          // These two act on the list, so they are kept for the field and not added to the query.
          const isForField = event.key === 'Enter' || event.key === 'ArrowDown';
          // Named keys have more than one character, such as "Tab" or "Escape", and keep their
          // usual effect. "b" and Backspace go on to change the query.
          if (!isForField && event.key.length > 1 && event.key !== 'Backspace') return;
          // Otherwise Enter would also click this button, and that would close the palette again.
          event.preventDefault();
          if (!isForField) search(typedInto(typed.current, event.key));
          // The key that has opened the palette may still be held down.
          else if (!event.repeat) fieldKeys.press(event.key);
        }}
      />
      <BarButton
        icon={<ChevronDown size={14} />}
        label={t('menus.menu.more')}
        className="it-more"
        data-testid="toolbar-more"
        aria-haspopup="dialog"
        aria-expanded={opened !== null && !isPalette}
        onClick={toggle('more')}
      />
      {opened && (
        <BarPopover
          anchor={opened.anchor}
          byKey={opened.byKey}
          keysInPage={opened.fromPage}
          label={t(isPalette ? 'insert.title' : 'menus.menu.more')}
          className={isPalette ? 'ip-pop' : undefined}
          onClose={close}
        >
          <Suspense>{panels[opened.panel]()}</Suspense>
        </BarPopover>
      )}
      <EquationEditorHost
        t={t}
        canEdit={canEdit}
        sendAction={({ command, value }) => sendAction(command, value)}
      />
      <Suspense>
        {hasCharacters && (
          <CharactersDialog
            t={t}
            onClose={() => setCharacters(false)}
            onPick={(character) => {
              // The dialog stays away until the page asks for it again.
              setCharacters(false);
              sendAction('insertText', character);
            }}
          />
        )}
      </Suspense>
    </div>
  );
}

/**
 * In lower case, to match the lowered `tagName` in `mediaOf`.
 */
const TAGS = { image: 'img', video: 'video', audio: 'audio' } as const;

/** The fields begin with what is selected, when it is of that kind. */
function mediaOf(selected: ElementSelectionDTO | null, kind: MediaKind): { src: string; alt: string } {
  // With nothing selected this compares undefined and is false, so both fields begin empty. A
  // selected film likewise leaves the picture's fields empty, and an attribute that is missing
  // becomes an empty string.
  const isOfKind = selected?.tagName.toLowerCase() === TAGS[kind];
  const { src = '', alt = '' } = isOfKind ? selected.attributes : {};
  return { src, alt };
}

/** Nobody else has taken it since the person chose in one of the bar's own panels. */
function isKeyboardFree(): boolean {
  // Free means no focus at all, the body, the editor's frame, or an element inside the bar's
  // popovers. Focus in another field, such as a search box elsewhere in the window, makes this
  // false, and the upload is then sent without `sendFromPress`.
  const { activeElement: now } = document;
  return (
    !now || now === document.body || now === editorFrame() || now.closest('[data-eb-pop], .pb-row') !== null
  );
}
