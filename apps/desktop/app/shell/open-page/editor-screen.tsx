// The screen of an open page: its document frame, or why there is none.
import { type ReactNode, Suspense, useCallback, useEffect, useMemo, useState } from 'react';
import type { ExportFormat } from '#shared/exports/export-format.ts';
import { isExplainerText } from '#shared/motion/explainer/explainer-text.ts';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import { pushAddress } from '../../core/address/address-bar.ts';
import { aiCallOffered } from '../../core/ai/ai-gate.ts';
import { loadAhead } from '../../core/boot/deploy-resilience.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { lazyNamed, leadToScreen } from '../../core/host/lazy-named.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { installCoverRequests } from '../../documents/cover-requests.ts';
import { installFormKeys } from '../../documents/form-keys.ts';
import { installLinkedReports } from '../../documents/linked/linked-reports.ts';
import { installPastedPictures } from '../../documents/pasted-pictures.ts';
import { readDraft } from '../../drive/files/drafts/page-draft.ts';
import { ReadOnlyBanner } from '../../drive/files/new-folder/read-only-banner.tsx';
import type { FrameTarget } from '../../editor/frame/frame-target.ts';
import { HtmlViewer } from '../../editor/frame/html-viewer.tsx';
import type { MenuDoors } from '../../editor/frame/menu-actions.ts';
import { followPageState } from '../../editor/reports/page-state.ts';
import type { DeskPage } from '../../editor/shell-frame/desk-page.ts';
import { ComingPage, PageDesk, type PageDeskProps } from '../../editor/shell-frame/page-desk.tsx';
import { followReadingOn } from '../../editor/shell-frame/reading-on.ts';
import type { SurroundingsProps } from '../../editor/view/page-surroundings.tsx';
import { followDocWriting } from '../../editor/writing/doc-writing.ts';
import { rowCallId } from '../../generation/elements/menu-rows.ts';
import { textWithIds } from '../../page-copy/write-page.ts';
import { holdEarlyAsks } from '../ai-runs/early-asks.ts';
import { aiTarget } from '../ai-runs/run-status.ts';
import { followShownSlide } from '../ai-runs/shown-slide.ts';
import { onToolbarAction } from '../commands/toolbar-commands.ts';
import { platformSwitches } from '../desktop/platform-switches.ts';
import { allFolders } from '../files/tree/look-through.ts';
import { showAddressedPlace } from '../place/landing.ts';
import { place, setPlace } from '../place/place.ts';
import { openQuickOpen } from '../place/screen-aids.tsx';
import { bringFrameUpToDate, leaveFrameAside, livePageCopy } from './changes/page-copy.ts';
import { goToAddressedSlide } from './deck/slide-operation.ts';
import { goOnWriting } from './first-words.ts';
import { galleryDoor } from './gallery-door.ts';
import { keepReadingPlace } from './kept-reading-place.ts';
import { hearGalleryWishes, mediaGalleryDoor } from './media-gallery-door.ts';
import { mayEdit, openFile, openFileText, remoteContentVersion } from './open-file.ts';
import { handleOpenFilePath, type OpenOptions, openingPath } from './open-file-path.ts';
import { pageBars } from './page-bars.tsx';
import { besidePage } from './page-stands.ts';
import { pageViewer } from './page-viewer.ts';
import { installDeckMessages } from './preview/deck-messages.ts';
import { isTouchDevice } from './preview/full-screen.ts';
import { launchFullscreenPreview } from './preview/preview-mode.ts';
import { noteSiblings } from './preview/sibling-thumbnails.ts';
import { openProblem } from './problem/open-problem.ts';
import { ReaderNews } from './reader-news.tsx';
import { provideWritingModes, sendWritingModes, showLiveCount } from './writing-modes.ts';
import { takeLetters } from './written-ahead.ts';

/**
 * Used twice, by the lazy component below and by the effect that loads it ahead. Both must go
 * through the same loader, or what was fetched early wouldn't be what is shown.
 */
const loadProblemScreen = () => import('./problem/open-problem-screen.tsx');
/**
 * The second argument must be the name of an export of the loaded module. It is a plain string, so
 * renaming the export over there means renaming it here as well.
 */
const OpenProblemScreen = lazyNamed(loadProblemScreen, 'OpenProblemScreen');
const KeptWords = lazyNamed(() => import('./problem/kept-words.tsx'), 'KeptWords');
/**
 * PageAi and AiDoors are two exports of one module, so they share this loader.
 */
const loadPageAi = besidePage(() => import('../ai-runs/page-ai.tsx'));
const PageAi = lazyNamed(loadPageAi, 'PageAi');
const AiDoors = lazyNamed(loadPageAi, 'AiDoors');
const OpenDeck = lazyNamed(() => import('./deck/open-deck.tsx'), 'OpenDeck');
const OpenExplainer = lazyNamed(() => import('./explainer.tsx'), 'OpenExplainer');
const OpenPreviewBar = lazyNamed(() => import('./preview/open-preview-bar.tsx'), 'OpenPreviewBar');
const PreviewEditPen = lazyNamed(
  besidePage(() => import('../commands/preview-edit-pen.tsx')),
  'PreviewEditPen',
);
const OpenPageTools = lazyNamed(
  besidePage(() => import('./page-tools.tsx')),
  'OpenPageTools',
);
const WordCount = lazyNamed(
  besidePage(() => import('../../documents/word-count.tsx')),
  'WordCount',
);
const OpenPageIntelligence = lazyNamed(
  besidePage(() => import('./page-intelligence.tsx')),
  'OpenPageIntelligence',
);
const PrivateCopies = lazyNamed(() => import('../sharing/private-copies.tsx'), 'PrivateCopies');
const PresentedDeck = lazyNamed(() => import('./deck/presented-deck.tsx'), 'PresentedDeck');

/**
 * Decides between three screens, in this order: an open file gets its desk, a problem is shown
 * when no opening is under way, and anything else is a page still to come. All that happens to the
 * page comes in through stores, while the module's functions below are handed down as callbacks
 * and read those stores afresh when they are called.
 */
export default function EditorScreen(): ReactNode {
  const { t } = useTranslation();
  const file = useStore(openFile);
  const opening = useStore(openingPath);
  const problem = useStore(openProblem);
  const previewMode = useStore(place, (now) => now.previewMode);
  const isAlone = useStore(place, (now) => now.fullscreenPreview);
  const isSource = useStore(place, (now) => now.sourceView);
  // This is about the page that an AI writes in, which need not be the open one. That is why its
  // path is compared with the file's each time before it limits anything here.
  const streaming = useStore(aiTarget);
  const version = useStore(remoteContentVersion);
  // AiDoors fills this through its `tell`, and the viewer gets it as props. They are spread last
  // there, so a door of the same name would win over one that is given explicitly. Until AiDoors
  // has loaded and told something, the viewer does without them.
  const [aiDoors, setAiDoors] = useState<SurroundingsProps>({});
  const greet = useCallback(greetFrame, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another opening is another page.
  const texts = useMemo(textsOfOpening, [file?.opening]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another opening is another page.
  useEffect(holdEarlyAsks, [file?.opening]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another opening is another page.
  useEffect(followShownSlide, [file?.opening]);
  // A page may fail to open because the connection is going: what says so must be here by then.
  useEffect(() => void loadAhead(loadProblemScreen), []);
  // This effect and those after it are handed to React as they are, so what such a function
  // returns is the cleanup that runs when the screen goes. With no dependencies they outlast a
  // change of page and must not hold on to one file.
  useEffect(installDeckMessages, []);
  useEffect(provideWritingModes, []);
  useEffect(followPageState, []);
  useEffect(followDocWriting, []);
  useEffect(followReadingOn, []);
  // Its "first page" is remembered in its module, not here. When this screen is mounted a second
  // time, a page counts as opened from within the app and isn't scrolled to the kept place.
  useEffect(keepReadingPlace, []);
  useEffect(hearGalleryWishes, []);
  // Here and in the three below, a function is passed instead of a path. It looks up the open file
  // when it is called, so a change of page needs no new installation, and null means that no file
  // is open.
  useEffect(() => installCoverRequests(() => openFile.get()?.filePath ?? null), []);
  // Unlike its neighbours it is handed `t`, so it is installed again whenever that function
  // changes. Otherwise it would go on with the earlier one.
  useEffect(() => installFormKeys(() => openFile.get()?.filePath ?? null, t), [t]);
  useEffect(() => installPastedPictures(() => openFile.get()?.filePath ?? null), []);
  useEffect(() => installLinkedReports(() => openFile.get()?.filePath ?? null), []);

  if (file) {
    const isExplainer = isExplainerText(file.content);
    // True only while a person may change the page in its normal view. If an AI writes in
    // `ws/a.html` and that is the open file, this turns false: an explainer is then watched
    // instead of edited in its studio, and the page intelligence goes. If the AI writes in
    // `ws/b.html`, nothing changes here.
    const isWritten = !previewMode && !isSource && mayEdit(file) && streaming.path !== file.filePath;
    // The key is the opening, not the path, so the desk and all that stands in it start anew even
    // when the same file is opened again. An explainer never gets `canEdit` from the desk, as its
    // editing goes through the studio, and while that is up PageAi is left out. Lazy parts have a
    // Suspense of their own, so that one still loading doesn't blank the document.
    return (
      <PageDesk
        key={file.opening}
        filePath={file.filePath}
        readFolders={allFolders}
        {...texts}
        version={version}
        canEdit={!isExplainer && mayEdit(file) && streaming.path !== file.filePath}
        onAction={onToolbarAction}
        isPreview={previewMode}
        isSource={isSource}
        onSource={showSource}
        onOpenFile={openQuickOpen}
        onExport={exportPage}
        onPreview={openPreview}
        previewBar={(isDeck) => isAlone && <OpenPreviewBar filePath={file.filePath} isDeck={isDeck} />}
        deckRail={(text) => (
          <Suspense>
            <OpenDeck text={text} filePath={file.filePath} canEdit={mayEdit(file)} />
          </Suspense>
        )}
        bars={pageBars}
        tools={openPageTools}
        deckStage={
          <Suspense>
            <PresentedDeck filePath={file.filePath} />
          </Suspense>
        }
      >
        {!isAlone && (
          <ReadOnlyBanner artifact={file}>
            {!mayEdit(file) && readDraft(file.filePath) && <KeptWords filePath={file.filePath} />}
            <ReaderNews file={file} />
            <Button testId="reader-export" onClick={() => exportPage()}>
              {t('menus.export')}
            </Button>
          </ReadOnlyBanner>
        )}
        {!isAlone && isLocalContext() && <PrivateCopies file={file} />}
        <HtmlViewer
          ref={pageViewer}
          filePath={file.filePath}
          content={file.content}
          at={file.at}
          previewMode={previewMode}
          isByOthers={file.isByOthers}
          aiStreamingMode={streaming.streaming && streaming.path === file.filePath}
          remoteContentVersion={version}
          onFrameBegun={beginFrame}
          onFrameReady={greet}
          onFrameAside={leaveFrameAside}
          onFrameBack={bringFrameUpToDate}
          onFrameFailed={lookForPage}
          onNavigate={followLink}
          onAppAddress={goInApp}
          onOpenGalleryConfig={galleryDoor()}
          onOpenMediaGallery={mediaGalleryDoor()}
          onImageRegen={mayEdit(file) && canLeadTo(PICTURE_DRAWING) ? drawAgain : undefined}
          {...aiDoors}
        />
        <AiDoors file={file} tell={setAiDoors} />
        <Suspense>{isExplainer && <OpenExplainer filePath={file.filePath} isEdited={isWritten} />}</Suspense>
        {!(isExplainer && isWritten) && <PageAi file={file} />}
        <Suspense>{isWritten && !isExplainer && <OpenPageIntelligence filePath={file.filePath} />}</Suspense>
        <Suspense>
          {!previewMode && !isSource && pageKindOfHtml(file.content) === 'doc' && (
            <WordCount onLive={showLiveCount} />
          )}
        </Suspense>
        {!previewMode && !isSource && !isExplainer && streaming.path !== file.filePath && (
          <PreviewEditPen html={file.content} />
        )}
      </PageDesk>
    );
  }
  // While the next page is being opened, the problem of the last one is kept back, and the coming
  // page is shown in its place.
  if (problem && !opening) {
    return (
      <Suspense>
        <OpenProblemScreen problem={problem} />
      </Suspense>
    );
  }
  // Reached without a file, either because one is on its way or because there is neither a file
  // nor a problem yet.
  return <ComingPage />;
}

/** What frames that have begun were told, until they are ready. */
const told = new WeakMap<FrameTarget, string>();

/** Told ahead, a document opens for writing as soon as its page is there. */
function beginFrame(frame: FrameTarget): void {
  // Keeps the settings as the text that was compared and sent. The map is weak, so a frame that
  // begins but never gets ready isn't held in memory by its entry.
  told.set(frame, configureFrame(frame));
}

/** Others may have moved or deleted the page after it was read here. */
async function lookForPage(): Promise<void> {
  // The module is imported only when a frame has failed, so a page that opens well doesn't pay for
  // it.
  await (await import('./changes/page-access.ts')).refetchCurrentFilePermissions();
}

/** A document or a sheet is edited through its tabs, a deck through its slides. Answers what it has told. */
function configureFrame(frame: FrameTarget, known?: string): string {
  // Taken from the current text, not from the desk's props, because frames call this outside of
  // rendering. With both switches on, a sheet gives doc enabled and deck not; a plain page gives
  // neither, and is still told so.
  const kind = pageKindOfHtml(openFileText());
  const { docShell, deckShell } = platformSwitches();
  const doc = {
    enabled: docShell && (kind === 'doc' || kind === 'sheet'),
    doors: OBJECT_SCREENS.filter((name) => hasScreen(name) && canLeadTo(name)),
  };
  const deck = { enabled: deckShell && kind === 'slides' };
  // Both objects are built with the same keys in the same order, so equal settings give equal
  // text. A screen that was registered in the meantime changes the doors, and with them the text.
  const settings = JSON.stringify([doc, deck]);
  // When begun and ready agree, the frame gets the settings once. Returning here also skips the
  // writing modes, which went out with the first telling.
  if (settings === known) return settings;
  frame.send('doc:configure', doc);
  frame.send('deck:configure', deck);
  if (kind === 'doc') sendWritingModes();
  return settings;
}

/**
 * Runs whenever a frame reports that it is ready, in a fixed order: settings, neighbours, then the
 * waiting words and the addressed slide. The return in the middle keeps the last two for the page
 * that is coming. Settings and neighbours are brought up to date even then.
 */
function greetFrame(frame: FrameTarget): void {
  // A frame that was never seen to begin has no entry. Nothing matches then, and it is told
  // everything now.
  configureFrame(frame, told.get(frame));
  // Greeted again, it has loaded anew or comes back from behind a preview: then it is to say anew where it stands.
  told.delete(frame);
  const file = openFile.get();
  noteSiblings(file?.filePath ?? '');
  const kind = pageKindOfHtml(openFileText());
  // Another page is on its way, and they are that one's.
  if (openingPath.get()) return;
  const letters = takeLetters();
  // Another slide may have been pressed by now: what was typed before that stands in the first one.
  const areWordsFirst = letters.presses.length > 0;
  if (kind === 'slides' && !areWordsFirst) goToAddressedSlide();
  // On a touch screen the keys would come up over the page.
  const takesKeyboard = file && mayEdit(file) && !place.get().previewMode && !isTouchDevice();
  // Gets the content as it was opened, in which goOnWriting looks for the title of a page made
  // from a template. The check in `takesKeyboard` also covers that a file is open at all.
  if (takesKeyboard) goOnWriting(frame, kind, file.content, letters);
  // The opposite condition to the one above, so a deck goes to its addressed slide once. With two
  // letters waiting for an empty deck, goOnWriting first hands over a Tab and the letters, and
  // only then is the slide changed.
  if (kind === 'slides' && areWordsFirst) goToAddressedSlide();
}

/**
 * Screen, door and permission check all use this one name; a different spelling in one of them
 * would make the picture tool vanish or lead nowhere.
 */
const PICTURE_DRAWING = 'pictureDrawing';
/** The screens that the tools for the objects of a page lead to. */
const OBJECT_SCREENS = ['mediaGallery', 'gallerySettings', 'bookingDashboard', PICTURE_DRAWING];

/** Galleries and bookings are the service's. */
function canLeadTo(screen: string): boolean {
  // Asked before the question of where the app runs, so only the AI gate decides about drawing
  // pictures, also in a local context.
  if (screen === PICTURE_DRAWING) return aiCallOffered(rowCallId({ kind: 'image', source: 'generate' }));
  // In a local context `mediaGallery` passes, `gallerySettings` and `bookingDashboard` don't;
  // elsewhere all three do. This says nothing about whether the screen exists, which is what
  // `hasScreen` adds for the doors.
  return screen === 'mediaGallery' || !isLocalContext();
}

const drawAgain: MenuDoors['onImageRegen'] = (picture) => openOverlay(PICTURE_DRAWING, picture);

/** Whoever reads them later still gets this page. Headings and commented elements are found by their ids. */
function textsOfOpening(): Pick<PageDeskProps, 'readText' | 'readSource'> {
  // Taken once for the opening and held by both readers, which is what ties them to this page.
  // Looking it up inside them would give whichever page is open at that moment.
  const page = livePageCopy();
  const readSource = () => page?.text() ?? openFileText();
  const readText = () => {
    const source = page?.copy.source.current;
    return source ? textWithIds(source) : readSource();
  };
  return { readText, readSource };
}

/** A link in a previewed page leads to a previewed page. */
function followLink(path: string, options: OpenOptions = {}): void {
  // The current preview state comes after the options, so it overrides whatever a caller put
  // there.
  void handleOpenFilePath(path, { ...options, fullscreenPreview: place.get().fullscreenPreview });
}

/**
 * For other kinds this is false, which React renders as nothing.
 */
const openPageTools = (page: DeskPage): ReactNode =>
  page.kind === 'doc' && <OpenPageTools page={page} readFolders={allFolders} />;

function goInApp(address: string): void {
  // The next call is given no address, so the new one has to be in place before it.
  pushAddress(address);
  void showAddressedPlace();
}

function showSource(sourceView: boolean): void {
  // The change returns to EditorScreen through the store, and from there to the desk as
  // `isSource`; nothing is set on the desk directly.
  setPlace({ sourceView });
}

/**
 * Both parameters are optional, and the readers' button calls it with none. It does so through an
 * arrow function, since a bare handler would pass the click event as the tab.
 */
function exportPage(shownTab?: number, chosen?: ExportFormat): void {
  const doors = import('../sharing/export-doors.ts');
  void leadToScreen(doors.then(({ exportOpenPage }) => exportOpenPage(shownTab, chosen)));
}

function openPreview(): void {
  void launchFullscreenPreview();
}
