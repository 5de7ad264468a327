// Opens the menus that the page's frame asks for, over the place where it asked.
import { type ReactNode, Suspense, useEffect, useMemo, useRef, useState } from 'react';
import type { ContextMenuContext, SingleContextMenu } from '#shared/frame/element-selection.ts';
import type { FormattingState } from '#shared/frame/formatting-state.ts';
import { loadAhead } from '../../core/boot/deploy-resilience.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { editorFrame, toEditorFrame } from '../frame/frame-target.ts';
import { createMenuActions, type MenuDoors, type SelectedWords } from '../frame/menu-actions.ts';
import { onFrameReport } from '../reports/frame-reports.ts';
import { frameScaleOf } from '../view/stage-reserve.ts';
import type { CardPlace } from './card-place.ts';
import type { Box, Point } from './card-placement.ts';
import type { WebviewContextMenuProps } from './element-menu.tsx';
import { hostOffset } from './element-scan.tsx';
import { announceFrameMenu } from './frame-menu-open.ts';
import { menuSubject } from './menu-subject.ts';

/**
 * The loader has a name of its own because it is used twice: the effect below fetches the module
 * early, and the lazy component renders from the same import, which the browser loads only once.
 */
const loadElementMenu = () => import('./element-menu.tsx');
const WebviewContextMenu = lazyNamed(loadElementMenu, 'WebviewContextMenu');
const loadSheetMenu = () => import('./sheet-menu.tsx');
const SheetContextMenu = lazyNamed(loadSheetMenu, 'SheetContextMenu');

export interface FrameMenusProps extends MenuDoors, Pick<WebviewContextMenuProps, 'materials' | 'canComment'> {
  /** The page is a sheet: its cells have a menu of their own. */
  isSheet: boolean;
  fileLockHolder?: string | null;
  /** A bar above the page has the format tools. */
  barHostsFormat?: boolean;
}

/** The frame tells no more of the selected words. */
const TOLD_LETTERS = 2000;

/** A press that opens the menu may also end a selection, which the frame tells a moment later. */
const SELECTION_SETTLES_MS = 20;

/**
 * One opening of the menu, fixed when it happens: the place is worked out once from the frame's
 * position and scale at that moment, and later reports don't move it.
 */
interface OpenMenu {
  context: ContextMenuContext;
  place: CardPlace;
  hostAtOpen: Point | null;
  /**
   * Grows by one when a menu opens over another, so 1 becomes 2. It serves as the React key, so
   * the new menu starts with fresh state instead of taking over the old one's.
   */
  opening: number;
}

/**
 * Reports from the frame fill three states: the open menu, the selected words and the formats.
 * Words and formats are kept up to date even while no menu is open, so a menu has them from its
 * first render.
 */
export function FrameMenus(props: FrameMenusProps): ReactNode {
  const [menu, setMenu] = useState<OpenMenu | null>(null);
  const [words, setWords] = useState<SelectedWords | null>(null);
  const [formats, setFormats] = useState<FormattingState | null>(null);
  // Refilled on every render. The actions are made once and the timer below fires later, so both
  // read the current props, menu and words through this ref and not those of the render that
  // created them.
  const now = useRef({ props, menu, words });
  now.current = { props, menu, words };

  // The empty dependency list keeps one set of actions for the component's whole life. The
  // subscriptions below depend on it, so they aren't torn down on each render.
  const actions = useMemo(
    () =>
      createMenuActions({
        send: toEditorFrame,
        menu: () => now.current.menu?.context ?? null,
        closeMenu: () => setMenu(null),
        selectedWords: () => now.current.words?.text ?? null,
        doors: () => now.current.props,
        fileLockHolder: () => now.current.props.fileLockHolder ?? null,
      }),
    [],
  );

  // After the page's first paint, before anybody can ask for the menu.
  const { isSheet } = props;
  useEffect(() => void loadAhead(isSheet ? loadSheetMenu : loadElementMenu), [isSheet]);
  useEffect(() => {
    let opens: ReturnType<typeof setTimeout> | undefined;
    const ends = [
      () => clearTimeout(opens),
      onFrameReport('context-menu', (context) => {
        // A second request within the wait replaces the first, so only the last one opens a menu.
        clearTimeout(opens);
        opens = setTimeout(() => {
          // Read when the wait is over, not when the request came, so a selection told in between
          // decides what the menu is about.
          const { menu: before, words: selected, props: doors } = now.current;
          // The ground offers no more than paste and comment as quick actions. With neither of
          // these and no way to ask, a menu there would have nothing to show, so none is opened.
          // Other subjects still get one.
          const isEmpty = !doors.onAIPromptRun && !doors.canComment && !actions.offers('paste');
          if (isEmpty && menuSubject(context, selected) === 'page') return;
          setMenu(openMenu(context, selected !== null, (before?.opening ?? 0) + 1));
        }, SELECTION_SETTLES_MS);
      }),
      onFrameReport('close-context-menu', () => setMenu(null)),
      onFrameReport('doc:draw-mode', ({ editing }) => editing && setMenu(null)),
      onFrameReport('text-selection-changed', ({ hasSelection, selectedText }) =>
        setWords(hasSelection ? { text: selectedText, isCut: selectedText.length >= TOLD_LETTERS } : null),
      ),
      onFrameReport('formatting-state', setFormats),
    ];
    // The first of these clears the timer, so no menu opens after the component is gone.
    return () => {
      for (const end of ends) end();
    };
  }, [actions]);

  const isOpen = menu !== null;
  // The cleanup also covers leaving the page with the menu open. On an ordinary close false is
  // announced twice, and the second call returns early because nothing changed.
  useEffect(() => {
    announceFrameMenu(isOpen);
    return () => announceFrameMenu(false);
  }, [isOpen]);

  if (!menu) return null;
  const { context, place } = menu;
  // Several selected elements get the general menu even on a sheet, and so does anything that is
  // no cell. A table cell on another kind of page also goes there, with its tableCell in the
  // context.
  if (isSheet && !context.multi && context.tableCell) {
    return (
      <Suspense>
        <SheetContextMenu
          key={menu.opening}
          cell={context.tableCell}
          at={place.pointer}
          onAction={actions.onToolbarAction}
          onClose={() => actions.onClose()}
        />
      </Suspense>
    );
  }
  return (
    <Suspense>
      <WebviewContextMenu
        key={menu.opening}
        context={context}
        actions={actions}
        place={place}
        hostAtOpen={menu.hostAtOpen}
        features={{ toolbar: true, barHostsFormat: props.barHostsFormat }}
        canAsk={props.onAIPromptRun !== undefined}
        canComment={props.canComment}
        materials={props.materials}
        formats={formats}
        words={wordsOf(context) ?? words}
      />
    </Suspense>
  );
}

/**
 * Words that came with the request go before those of the last selection report. They carry no
 * isCut, so the quick actions take them as complete.
 */
function wordsOf(context: ContextMenuContext): SelectedWords | null {
  if (context.multi || !context.aiTextRange) return null;
  const { text, html } = context.aiTextRange;
  return { text, html };
}

/** The frame tells places in pixels of its own; the menu opens in the window's. */
function openMenu(asked: ContextMenuContext, hasWords: boolean, opening: number): OpenMenu {
  const context = withCell(asked);
  const frame = editorFrame();
  const host = frame?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth, innerHeight);
  // Turns frame pixels into window pixels. With the frame's left edge at 100 and a scale of 0.5, a
  // pointer at 300 in the frame is at 100 + 300 * 0.5 = 250 in the window. Without a frame the
  // whole window stands in, at scale 1.
  const scale = frame ? frameScaleOf(frame) : 1;
  const text = !context.multi && (hasWords || context.textRect !== undefined);
  const box = text ? (context.textRect ?? lineAt(context)) : boxOf(context);
  return {
    context,
    opening,
    hostAtOpen: hostOffset(),
    place: {
      pointer: { x: host.left + context.mouseX * scale, y: host.top + context.mouseY * scale },
      anchor: box ? visiblePart(box, host, scale) : null,
      stage: { l: host.left, r: host.right },
      text,
    },
  };
}

/** A cell that no grid has told about is a plain one. */
function withCell(context: ContextMenuContext): ContextMenuContext {
  // Only td and th get one, not a whole row. The spans of 1 make it a single cell, so the sheet
  // menu offers no merging for it.
  if (context.multi || context.tableCell || !/^t[dh]$/i.test(context.tagName)) return context;
  return { ...context, tableCell: { cellSelector: context.cssSelector, spanRows: 1, spanCols: 1 } };
}

function boxOf(context: ContextMenuContext): Box | undefined {
  return context.multi ? context.unionBoundingRect : context.boundingRect;
}

/** The line under the pointer, where the frame did not say which part of it is selected. */
function lineAt({ mouseX, mouseY, computedStyles }: SingleContextMenu): Box {
  // A size of "24px" gives a line of 24 that starts 12 above the pointer. A missing or unreadable
  // size is NaN, and then 16 is taken.
  const height = Number.parseFloat(computedStyles?.fontSize ?? '') || 16;
  return { left: mouseX, top: mouseY - height / 2, width: 1, height };
}

/**
 * Cuts the box to the part inside the frame. With the frame from 100 to 500 and a scale of 0.5, a
 * box at -40 that is 200 wide would span 80 to 180; what remains starts at 100 and is 80 wide. A
 * box scrolled out of view gives null, and the menu then has only the pointer to go by.
 */
function visiblePart(box: Box, host: DOMRect, scale: number): Box | null {
  const left = Math.max(host.left + box.left * scale, host.left);
  const top = Math.max(host.top + box.top * scale, host.top);
  const width = Math.min(host.left + (box.left + box.width) * scale, host.right) - left;
  const height = Math.min(host.top + (box.top + box.height) * scale, host.bottom) - top;
  return width > 0 && height > 0 ? { left, top, width, height } : null;
}
