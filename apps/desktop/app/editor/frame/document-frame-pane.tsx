// The part of the editor that holds the document frame of the open page. It loads the page, shows the shape of it
// while it comes, and gives a frame that has just started everything it needs to know.
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { onFrameReport } from '../reports/frame-reports.ts';
import { useEditorFrameStrings } from '../reports/frame-strings.ts';
import { PageSurroundings, type SurroundingsProps } from '../view/page-surroundings.tsx';
import { createDocumentFrames, type DocumentFrames } from './document-frames.ts';
import { followWriting, newHold } from './follow-writing.ts';
import { placeOf, previewAddress, previewUrlToFilePath, queryOf, slideQuery } from './frame-address.ts';
import { reachableDocument } from './frame-reveal.ts';
import { editorFrame, type FrameTarget, toEditorFrame } from './frame-target.ts';
import { attemptNavHeal, mayHeal, newHealRecord } from './navigation-heal.ts';
import { followPageLink, type PageLinkTargets } from './page-links.ts';
import { takePageMessage } from './page-messages.ts';
import { paneTitle } from './pane-title.ts';
import { type FrameReadiness, replayPaint } from './pending-paint.ts';
import './document-frame.css';

export interface PreviewPaneProps extends PageLinkTargets, SurroundingsProps {
  /** Drive path of the open page. */
  filePath: string;
  content: string;
  /** The address by which a link has named the page: its query is the page's own, and the place in it is shown. */
  at?: string;
  /** The page is shown as a reader sees it. */
  previewMode: boolean;
  /** Somebody else has written the page, or may change it. */
  isByOthers?: boolean;
  /** An AI run writes this page. */
  aiStreamingMode?: boolean;
  /** Raised whenever the page's content is replaced from outside the frame. */
  remoteContentVersion: number;
  readiness: FrameReadiness;
  /** A frame is about to load its page. */
  onFrameBegun?(frame: FrameTarget): void;
  /** A frame has started; it knows nothing yet but its texts. */
  onFrameReady?(frame: FrameTarget): void;
  /** The frame in which the page is edited waits while it is previewed, and is there again as it was. */
  onFrameAside?(frame: FrameTarget): void;
  onFrameBack?(frame: FrameTarget): void;
  /** An error has loaded in place of the page. It is loaded once more when this settles, where it is still open then. */
  onFrameFailed?(): Promise<void>;
}

/** A page that has just loaded still moves what it holds. */
const SETTLES_MS = 400;

/** For one opening of a page: another one has another `key`. */
export function PreviewPane(props: PreviewPaneProps): ReactNode {
  const { filePath, previewMode, readiness, aiStreamingMode: isBeingWritten = false } = props;
  const { t, locale } = useTranslation();
  const holder = useRef<HTMLDivElement>(null);
  const frames = useRef<DocumentFrames | null>(null);
  const hold = useRef(newHold());
  const heals = useRef(newHealRecord());
  /** The path that the newest frame knows its page by. */
  const framed = useRef(filePath);
  /** The same for the frame that waits behind a preview. */
  const edited = useRef(filePath);
  /** Where the page is to be shown once it is there. */
  const place = useRef(props.at ? placeOf(props.at) : '');
  const [isLoading, setLoading] = useState(true);
  const [isDrawn, setDrawn] = useState(false);
  const latest = useRef(props);
  latest.current = props;
  const sendStrings = useEditorFrameStrings(toEditorFrame, t, locale);

  const sendLock = useEffectEvent((locked: boolean) =>
    toEditorFrame('gen-lock:set', { locked, message: t('htmlViewer.beingWritten') }),
  );
  const begin = useEffectEvent((frame: FrameTarget) => {
    // There, nothing is opened for writing before it is locked.
    if (!isBeingWritten) props.onFrameBegun?.(frame);
  });
  const greet = useEffectEvent((frame: FrameTarget) => {
    sendStrings();
    if (isBeingWritten) sendLock(true);
    props.onFrameReady?.(frame);
    replayPaint(frame, readiness, { streaming: isBeingWritten, currentVersion: props.remoteContentVersion });
    const id = place.current;
    place.current = '';
    if (id) setTimeout(() => frame.send('page:go-to', { id, takesCaret: true }), SETTLES_MS);
  });
  const settle = useEffectEvent((frame: FrameTarget) => {
    if (isBeingWritten) followWriting(frame, hold.current);
    const target = shownPath(frame);
    if (target && target !== filePath) follow(frame, target);
  });
  /** The page went elsewhere by itself. */
  const follow = useEffectEvent((frame: FrameTarget, target: string) =>
    attemptNavHeal(
      heals.current,
      {
        isCurrent: () => editorFrame() === frame,
        aiStreaming: () => Boolean(latest.current.aiStreamingMode),
        filePath: () => latest.current.filePath,
        framePath: () => shownPath(frame),
        navigate: (path) => {
          const { previewMode: forcePreviewMode, onNavigate } = latest.current;
          onNavigate(path, { forcePreviewMode, fromInPageNav: true });
        },
      },
      target,
    ),
  );
  const load = useEffectEvent((query = slideQuery(previewMode, props.content) + queryOf(props.at ?? '?')) => {
    readiness.ready = false;
    setLoading(true);
    setDrawn(false);
    const address = previewAddress(filePath, previewMode, query);
    // A page that is only looked at finds the place by itself.
    const id = previewMode ? encodeURIComponent(place.current) : '';
    if (id) place.current = '';
    const { leaf } = paneTitle(filePath, t);
    frames.current?.show(id ? `${address}#${id}` : address, leaf, previewMode, props.isByOthers);
    framed.current = filePath;
  });
  const leaveAside = useEffectEvent((frame: FrameTarget) => {
    edited.current = framed.current;
    props.onFrameAside?.(frame);
  });
  /** After a preview, the editor is as it was left. */
  const goOnEditing = useEffectEvent((): boolean => {
    if (previewMode || !frames.current?.endPreview()) return false;
    const frame = editorFrame()!;
    readiness.ready = true;
    if (edited.current !== filePath) void followMove();
    props.onFrameReady?.(frame);
    props.onFrameBack?.(frame);
    return true;
  });
  /** A form of the page, or a script, has loaded a page without an editor where one was being edited. */
  const comeBack = useEffectEvent((address: string) => {
    const target = typeof address === 'string' && previewUrlToFilePath(address);
    const frame = editorFrame();
    if (!frame || !target) return;
    if (target !== filePath) follow(frame, target);
    else if (!previewMode && mayHeal(heals.current)) load(queryOf(address));
  });
  const tryAgain = useEffectEvent(async () => {
    const frame = editorFrame();
    await props.onFrameFailed?.();
    if (frame && editorFrame() === frame && mayHeal(heals.current)) load();
  });
  const followMove = useEffectEvent(async () => {
    framed.current = filePath;
    const frame = editorFrame();
    if (frame) frame.title = paneTitle(filePath, t).leaf;
    if (!(await frames.current?.follow(previewAddress(filePath, previewMode)))) load();
  });
  /** A page that is being written is never loaded anew for a link within it. */
  const goToPlace = (address: string): void => {
    const [query, id] = [queryOf(address), placeOf(address)];
    if (previewMode && query) {
      place.current = id;
      load(query);
    } else if (id) {
      toEditorFrame('page:go-to', { id });
    }
  };
  const followLink = useEffectEvent((href: string) => followPageLink(href, { ...props, onPlace: goToPlace }));

  useEffect(() => {
    frames.current = createDocumentFrames(holder.current!, {
      begun: begin,
      ready: greet,
      loaded: settle,
      aside: leaveAside,
      shown: () => setLoading(false),
      drawn: () => setDrawn(true),
      missing: () => load(),
      failed: () => void tryAgain(),
      message: takePageMessage,
    });
    const recorder = () => import('./record-for-page.ts');
    const ends = [
      onFrameReport('link-navigate', followLink),
      onFrameReport('frame:went', comeBack),
      onFrameReport('recorder:record', () => void recorder().then(({ recordForPage }) => recordForPage())),
      onFrameReport('recorder:stop', () => void recorder().then((made) => made.stopRecordingForPage())),
    ];
    return () => {
      for (const end of ends) end();
      frames.current?.close();
      frames.current = null;
    };
  }, []);

  // Another mode is another frame. A page that is renamed stays in the frame in which it is being written.
  // biome-ignore lint/correctness/useExhaustiveDependencies: as above; another page is another pane.
  useEffect(() => {
    if (!goOnEditing()) load();
  }, [previewMode, readiness]);
  useEffect(() => {
    if (framed.current !== filePath) void followMove();
  }, [filePath]);
  useEffect(() => sendLock(isBeingWritten), [isBeingWritten]);

  return (
    <div className="doc-pane" aria-busy={isLoading} data-shown={previewMode || undefined}>
      <div ref={holder} className="doc-frames" data-testid="preview-frame-host" />
      {(isLoading || !isDrawn) && <PageSkeleton isSheet={pageKindOfHtml(props.content) === 'sheet'} />}
      {!previewMode && <PageSurroundings {...props} holder={holder} />}
    </div>
  );
}

/** The page that a frame shows, where the shell may look into it. */
function shownPath(frame: FrameTarget): string | null {
  const address = reachableDocument(frame)?.location.href;
  return address ? previewUrlToFilePath(address) : null;
}

const LINES = Array.from({ length: 15 }, (_, line) => line);

/** A page that takes no longer than this comes without one. */
const SHAPE_AFTER_MS = 160;
let shapeSince = 0;
let shapeLeft = Number.NEGATIVE_INFINITY;

/** The pane is there before the page's text is, and shows the shape as well: the second one goes on where the first was. */
export function PageSkeleton({ isSheet = false }): ReactNode {
  const shape = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const now = performance.now();
    if (now - shapeLeft > SHAPE_AFTER_MS) shapeSince = now;
    shape.current!.style.animationDelay = `${SHAPE_AFTER_MS + shapeSince - now}ms`;
    return () => {
      shapeLeft = performance.now();
    };
  }, []);
  return (
    <div
      ref={shape}
      className="doc-skeleton"
      data-sheet={isSheet || undefined}
      aria-hidden="true"
      data-testid="page-skeleton"
    >
      <div className="doc-skeleton-page">
        {LINES.map((line) => (
          <span key={line} />
        ))}
      </div>
    </div>
  );
}
