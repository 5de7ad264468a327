// An open page with what stands around it: the rail with its tabs and outline, the bar that finds words, its source, and
// the search of its menus.
import {
  type ReactNode,
  Suspense,
  useCallback,
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
} from 'react';
import { FORM_GROUP_CLASS } from '#shared/documents/form-markup.ts';
import type { ExportFormat } from '#shared/exports/export-format.ts';
import { commandLetter } from '#shared/frame/command-letter.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { isDialogOpen, setPageBelow } from '../../core/kit/dialogs/keyboard-place.ts';
import { isTouchOnly } from '../../core/kit/media-query.ts';
import { isTextEntry } from '../../core/phone/typing.ts';
import { OPEN_SHORTCUTS_EVENT, PAGE_PRESS_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import type { DocumentDialogProps } from '../aids/document-dialogs.tsx';
import type { LookSection } from '../design/look-panel.tsx';
import { RailFoot } from '../design/rail-foot.tsx';
import { DocumentTabsRail, type OnTabOp } from '../doc-tabs/document-tabs-rail.tsx';
import { useDocRailHidden } from '../doc-tabs/rail-hidden.ts';
import { DocRailShowButton } from '../doc-tabs/rail-show-button.tsx';
import { keptRailWidth } from '../doc-tabs/rail-width.ts';
import { parseTabs } from '../doc-tabs/sheet-tabs.ts';
import { parseDocTabs, parseHeadings, tabOfHeading } from '../doc-tabs/tab-outline.ts';
import type { FindRequest } from '../find/find-bar.tsx';
import { useFindRequest } from '../find/find-request.ts';
import { PageSkeleton } from '../frame/document-frame-pane.tsx';
import { editorFrame, toEditorFrame } from '../frame/frame-target.ts';
import { thisOpening } from '../frame/page-opening.ts';
import type { DocumentDialogName, MenuDoors } from '../menus/document-menus.ts';
import { openMenus } from '../menus/open-menus.ts';
import { useDocMenuSearch } from '../menus/search-door.tsx';
import { onDocUi, onFrameReport } from '../reports/frame-reports.ts';
import { useEditedChart } from '../sheet/edited-chart.ts';
import {
  giveKeyboardToReader,
  isReturningKeyboard,
  returnKeyboard,
  sendFromPress,
  useEscapeToPage,
} from '../view/keyboard-return.ts';
import { keepKeyboardInPage } from '../view/lost-keyboard.ts';
import { typeInPage } from '../view/type-in-page.ts';
import { openSearch } from '../view/typed-after-enter.ts';
import type { DeskPage } from './desk-page.ts';
import { announcePagePress } from './page-press.ts';
import { usePageText } from './page-text.ts';
import { subscribeCompactShell } from './viewport-switches.ts';
import './page-desk.css';

const FindBar = lazyNamed(() => import('../find/find-bar.tsx'), 'FindBar');
const DocumentDialog = lazyNamed(() => import('../aids/document-dialogs.tsx'), 'DocumentDialog');
const ChartEditor = lazyNamed(() => import('../sheet/chart-editor.tsx'), 'ChartEditor');
const SourceView = lazyNamed(() => import('../source/source-view.tsx'), 'SourceView');
const LookPanel = lazyNamed(() => import('../design/look-panel.tsx'), 'LookPanel');

export interface PageDeskProps extends Pick<DocumentDialogProps, 'filePath' | 'readFolders'> {
  /** The page as the person has it now, with the ids of its elements. */
  readText(): string;
  /** The same as its file spells it. */
  readSource(): string;
  /** Raised whenever the page was replaced from outside its frame. */
  version: number;
  canEdit: boolean;
  /** A command of a menu, a bar or a tool, for the page or for the shell. */
  onAction(action: ToolbarAction): void;
  /** The page is shown as a reader sees it, with nothing around it. */
  isPreview: boolean;
  isSource: boolean;
  onSource(isShown: boolean): void;
  onOpenFile(): void;
  /** The tab on stage counts from 0. Whoever wants to print has the format `chosen`. */
  onExport?(shownTab: number, chosen?: ExportFormat): void;
  onPreview(): void;
  /** Stands above a page that is previewed alone. */
  previewBar(isDeck: boolean): ReactNode;
  /** What stands beside a deck; it gets the page's text. */
  deckRail?(text: string): ReactNode;
  /** The tools over a page that is written in. */
  bars?(page: DeskPage): ReactNode;
  /** The tools that open panels and dialogs. */
  tools?(page: DeskPage): ReactNode;
  /** What lies over a deck. */
  deckStage?: ReactNode;
  children: ReactNode;
}

/** For one opening of a page: another one has another `key`. */
export function PageDesk(props: PageDeskProps): ReactNode {
  const {
    readText,
    version,
    canEdit,
    isPreview,
    isSource,
    onSource,
    onOpenFile,
    onExport,
    onPreview,
    onAction,
  } = props;
  const { t } = useTranslation();
  const [{ isOpen, send }] = useState(thisOpening);
  const act = useCallback<DeskPage['act']>(
    (command, value) => {
      if (!isOpen()) return false;
      sendFromPress(() => onAction(value === undefined ? { command } : { command, value }));
      return true;
    },
    [isOpen, onAction],
  );
  const text = usePageText(readText, version);
  const kind = useMemo(() => pageKindOfHtml(text), [text]);
  const isSheet = kind === 'sheet';
  /** Only pages have a watermark, not a text that runs on. */
  const isPaged = kind === 'doc' && text.includes('data-lx-doc-mode="paged"');
  const hasForm = text.includes(FORM_GROUP_CLASS);
  const { active, goToTab } = useActiveTab(text);
  const outline = useMemo(() => outlineOf(text, kind, active), [text, kind, active]);
  const [find, setFind] = useState<FindRequest | null>(null);
  const { isHidden, setHidden, leaveRail } = useRailHidden();
  const isRailByKey = useRef(false);
  // Only the rail that was just opened takes the keyboard, not one that comes back after a preview.
  useEffect(() => {
    isRailByKey.current = false;
  });
  const [dialog, setDialog] = useState<DocumentDialogName | null>(null);
  const [look, setLook] = useState<LookSection | null>(null);
  const isWritten = !isPreview && !isSource;
  const chart = useEditedChart();
  const hasLook = kind === 'doc' && canEdit;
  const openLook = useCallback(
    (section: LookSection) => {
      leaveRail();
      setLook(section);
    },
    [leaveRail],
  );

  const openFind = useCallback((query = '') => setFind((now) => ({ query, n: (now?.n ?? 0) + 1 })), []);
  useFindRequest(openFind);
  /** What is typed right after it is looked for, also while the bar is still coming. */
  const askFind = useCallback(() => void openSearch(() => openFind()), [openFind]);
  const closeFind = () => setFind(null);
  useEffect(() => {
    // A press in the page takes the keyboard there; the press itself stays in its frame.
    const onBlur = () => {
      const isInPage = editorFrame() !== null && document.activeElement === editorFrame();
      if (isInPage && !isReturningKeyboard()) announcePagePress();
    };
    window.addEventListener('blur', onBlur);
    return () => window.removeEventListener('blur', onBlur);
  }, []);
  // The shell turns the slides of a deck that is looked at, and leaves it.
  const isDeckShown = isPreview && kind === 'slides';
  const isRead = isPreview && !canEdit && !isDeckShown;
  useEffect(() => (isRead ? giveKeyboardToReader() : undefined), [isRead]);
  const takesLetters = canEdit && isWritten;
  useEffect(
    () => (isDeckShown ? undefined : keepKeyboardInPage({ isWritten: takesLetters })),
    [isDeckShown, takesLetters],
  );
  const takesKeyboard = isRead || takesLetters;
  useEffect(() => (takesKeyboard ? setPageBelow(returnKeyboard) : undefined), [takesKeyboard]);
  useShellKeys({ f: askFind }, isWritten);
  /** The browser would print the program around the page. */
  const print = useEffectEvent(() => onExport?.(active, 'pdf'));
  useShellKeys({ p: () => void openSearch(print) }, onExport !== undefined);
  useHistoryKeys(canEdit && isWritten);
  useEscapeToPage(isWritten, leaveRail);
  useEffect(
    () =>
      onDocUi(({ open, word }) => {
        if (open === 'find') openFind(word);
        if (open === 'print') print();
        if (open === 'paragraphBorder' || open === 'listStart') setDialog(open);
      }),
    [openFind],
  );

  const doors = useMemo<MenuDoors>(
    () => ({
      undo: () => toEditorFrame('toolbar:undo'),
      redo: () => toEditorFrame('toolbar:redo'),
      find: askFind,
      openFile: onOpenFile,
      exportPage: onExport && (() => onExport(active)),
      shortcuts: () => sendWindowEvent(OPEN_SHORTCUTS_EVENT),
      source: () => onSource(true),
      preview: onPreview,
      addTab: kind === 'doc' ? () => addTab(readText(), t) : undefined,
      isHosted: !isLocalContext(),
      kind,
      isPaged,
      hasForm,
      dialogs: kind !== 'doc' ? [] : isPaged ? [...DOCUMENT_DIALOGS, 'watermark'] : DOCUMENT_DIALOGS,
      openDialog: setDialog,
      openLook: hasLook ? openLook : undefined,
    }),
    [
      t,
      kind,
      isPaged,
      hasForm,
      active,
      readText,
      onOpenFile,
      onExport,
      onPreview,
      onSource,
      askFind,
      hasLook,
      openLook,
    ],
  );
  useEffect(() => {
    if (isPreview) return;
    openMenus.set({ doors, canEdit, deps: { act, setup: () => {}, openTools: () => {} } });
    return () => openMenus.set(null);
  }, [doors, canEdit, isPreview, act]);
  const page = useMemo<DeskPage>(
    () => ({ filePath: props.filePath, kind, isPaged, canEdit, readText, act, isOpen, send }),
    [props.filePath, kind, isPaged, canEdit, readText, act, isOpen, send],
  );
  // They know the page by its frame's reports: nothing of them is drawn again because its text has changed.
  const bars = useMemo(() => props.bars?.(page), [props.bars, page]);
  const tools = useMemo(() => props.tools?.(page), [props.tools, page]);
  const search = useDocMenuSearch(!isPreview);

  const operate: OnTabOp = (kind, index, value, id) => {
    if (kind !== 'goto') {
      sendTabOp(kind, index, value, id);
      return;
    }
    goToTab(index, id);
    // Over a narrow page, the rail is in the way of what was chosen in it.
    leaveRail();
  };
  const hideRail = () => {
    // On a phone, the keys would come up over what is read.
    if (isTouchOnly()) setHidden(true);
    else sendFromPress(() => setHidden(true));
  };
  const rail = () => {
    if (isHidden) {
      const show = (byKey: boolean) => {
        isRailByKey.current = byKey;
        setHidden(false);
      };
      return <DocRailShowButton isLow onShow={show} />;
    }
    return (
      <DocumentTabsRail
        {...outline}
        active={active}
        isSheet={isSheet}
        canEdit={canEdit}
        isFinding={find !== null}
        onFind={() => (find ? closeFind() : askFind())}
        onOp={operate}
        onGoToAnchor={(id) => sendTabOp('goto', active, id)}
        onHide={hideRail}
        isOpenedByKey={isRailByKey.current}
        onUndo={() => toEditorFrame('toolbar:undo')}
        foot={<RailFoot onLook={hasLook ? openLook : undefined} onCommands={search.open} />}
      />
    );
  };

  return (
    <div className="lx-desk">
      {isWritten && (kind === 'doc' || isSheet) && rail()}
      {isWritten && kind === 'slides' && props.deckRail?.(text)}
      <div className="lx-main-sheet">
        {isPreview && props.previewBar(kind === 'slides')}
        {canEdit && isWritten && bars}
        {props.children}
        {kind === 'slides' && props.deckStage}
        {find && isWritten && <FindBar request={find} canReplace={canEdit} onClose={closeFind} />}
        <Suspense>
          {isSource && <SourceView html={props.readSource()} onClose={() => onSource(false)} />}
        </Suspense>
      </div>
      <Suspense>
        {chart.edit && canEdit && isWritten && (
          <ChartEditor
            key={chart.edit.selector}
            edit={chart.edit}
            send={(action) => void send('toolbar:action', action)}
            onClose={chart.close}
          />
        )}
        {look && hasLook && isWritten && <LookPanel section={look} text={text} onClose={() => setLook(null)} />}
      </Suspense>
      {isWritten && tools}
      {search.element}
      <Suspense>
        {dialog && (
          <DocumentDialog
            name={dialog}
            filePath={props.filePath}
            readText={readText}
            readFolders={props.readFolders}
            act={act}
            onClose={() => setDialog(null)}
          />
        )}
      </Suspense>
    </div>
  );
}

/** While nothing is known of the page. Most have something beside them, and their shape stays in place when that comes. */
export function ComingPage(): ReactNode {
  const [isHidden] = useDocRailHidden();
  return (
    <div className="lx-desk">
      {!isHidden && <div className="lx-rail lx-rail-room" style={{ width: keptRailWidth() }} />}
      <div className="lx-main-sheet">
        <div className="lx-bars" />
        <div className="doc-pane" aria-busy="true">
          <PageSkeleton />
        </div>
      </div>
    </div>
  );
}

const DOCUMENT_DIALOGS = [
  'pageSetup',
  'bookmark',
  'reference',
  'fileChip',
  'placeChip',
  'placeholderChip',
] as const;

function outlineOf(text: string, kind: string | null, active: number) {
  if (kind === 'doc') return { tabs: parseDocTabs(text), headings: parseHeadings(text, active) };
  return {
    tabs: kind === 'sheet' ? parseTabs(text).map((tab) => ({ ...tab, level: 0 })) : [],
    headings: [],
  };
}

const sendTabOp: OnTabOp = (kind, index, value, id) => {
  toEditorFrame('rail:op', { rail: 'tabs', kind, index, id, value });
  if (kind === 'focus-writing') typeInPage();
};

function addTab(text: string, t: Translate): void {
  const count = parseDocTabs(text).length;
  sendTabOp('add', count, { title: t('doc.tabName', { count: count + 1 }), hint: t('doc.bodyHint') });
  sendTabOp('focus-writing', 0);
}

/** The tab on stage. A page that is opened at one of its sections begins there, or at the tab that was pressed meanwhile. */
function useActiveTab(text: string): { active: number; goToTab(index: number, id?: string): void } {
  const [active, setActive] = useState(0);
  const [isOpened, setOpened] = useState(false);
  const pressed = useRef<{ index: number; id?: string } | null>(null);
  const goToTab = (index: number, id?: string) => {
    pressed.current = { index, id };
    sendTabOp('goto', index, undefined, id);
  };
  const goToSection = useEffectEvent(() => {
    const id = addressedSection();
    const tab = id ? tabOfHeading(text, id) : -1;
    if (tab >= 0) sendTabOp('goto', tab, id);
  });
  useEffect(
    () =>
      onFrameReport('deck:state', (state) => {
        if (state?.navigator !== 'tabs') return;
        setActive(state.active);
        setOpened(true);
      }),
    [],
  );
  useEffect(() => {
    if (!isOpened) return;
    // The page has heard nothing before.
    if (pressed.current) sendTabOp('goto', pressed.current.index, undefined, pressed.current.id);
    else goToSection();
    // A link to a section may be opened in the window that has the page open already.
    window.addEventListener('hashchange', goToSection);
    return () => window.removeEventListener('hashchange', goToSection);
  }, [isOpened]);
  return { active, goToTab };
}

function addressedSection(): string {
  try {
    return decodeURIComponent(location.hash.slice(1));
  } catch {
    return '';
  }
}

/** Beside a narrow page the rail is away until it is asked for. */
function useRailHidden(): { isHidden: boolean; setHidden(hidden: boolean): void; leaveRail(): void } {
  const [isHidden, setHidden] = useDocRailHidden();
  const [isCompact, setCompact] = useState(false);
  const [isOver, setOver] = useState(false);
  const leaveRail = useCallback(() => setOver(false), []);
  useEffect(() => subscribeCompactShell(setCompact), []);
  useEffect(() => {
    window.addEventListener(PAGE_PRESS_EVENT, leaveRail);
    return () => window.removeEventListener(PAGE_PRESS_EVENT, leaveRail);
  }, [leaveRail]);
  if (!isCompact) return { isHidden, setHidden, leaveRail };
  return { isHidden: !isOver, setHidden: (hidden) => setOver(!hidden), leaveRail };
}

/** What was done beside the page is taken back as in it. A field has a history of its own, and so has what lies over the page. */
function useHistoryKeys(isOn: boolean): void {
  useEffect(() => {
    if (!isOn) return;
    const press = (event: KeyboardEvent) => {
      const letter = commandLetter(event);
      const isRedo = letter === 'y' ? !event.shiftKey && !event.metaKey : letter === 'z' && event.shiftKey;
      if ((!isRedo && letter !== 'z') || event.ctrlKey === event.metaKey || event.altKey) return;
      if (event.defaultPrevented || isTextEntry(event.target as Element) || isDialogOpen()) return;
      event.preventDefault();
      toEditorFrame(isRedo ? 'toolbar:redo' : 'toolbar:undo');
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, [isOn]);
}

/** Keys with Control or Command, while no dialog is open. */
function useShellKeys(keys: Record<string, () => void>, isOn: boolean): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    const run = keys[commandLetter(event)];
    if (!run || !isOn || event.ctrlKey === event.metaKey || event.altKey || event.shiftKey) return;
    if (event.defaultPrevented || isDialogOpen()) return;
    event.preventDefault();
    run();
  });
  useEffect(() => {
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, []);
}
