// The row of tools over a page that is written in. It keeps its height, whatever is selected: the page never jumps.
import { Redo2, Undo2 } from 'lucide-react';
import { type ReactNode, Suspense, useCallback } from 'react';
import type { CommandName, ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { lazyNamed } from '../core/host/lazy-named.ts';
import { useTranslation } from '../core/words/provider.tsx';
import { toEditorFrame } from '../editor/frame/frame-target.ts';
import { NAMED_BAR_ATTR } from '../editor/menus/bar-items.ts';
import type { DeskPage } from '../editor/shell-frame/desk-page.ts';
import { sendFromPress } from '../editor/view/keyboard-return.ts';
import { BarButton } from './bar/bar-button.tsx';
import { ensureEditorBarStyles } from './bar/bar-styles.ts';
import { keepInPage } from './bar/press.ts';
import { useHistoryCaption } from './history-caption.tsx';
import { Toolbar, type ToolbarShell } from './insert/toolbar.tsx';
import './page-bars.css';

/**
 * The imports of these three bars stand inside functions, so a page of one kind need not load the
 * tools of another. While one is loading, the Suspense below has no fallback and shows nothing in
 * its place.
 */
const SheetBar = lazyNamed(() => import('../editor/sheet/sheet-bar.tsx'), 'SheetBar');

const DocFormatBar = lazyNamed(() => import('./document/doc-format-bar.tsx'), 'DocFormatBar');
const SelectionBar = lazyNamed(() => import('./selection/selection-bar.tsx'), 'SelectionBar');

/**
 * `send` looks a command up here to choose its way out: these go to the frame directly, the others
 * through `sendFromPress`.
 */
const PREVIEWS: ReadonlySet<string> = new Set(['previewFont', 'revertFontPreview']);

interface PageBarsProps {
  page: DeskPage;
  shell: ToolbarShell;
  /** Stands at its end. */
  children: ReactNode;
}

/**
 * The kind of page decides the tools. A sheet gets its own bar and no insert toolbar, a doc gets
 * the format bar, and any other kind gets the selection bar. Undo and redo go straight to the
 * frame, past `send`.
 */
export function PageBars({ page, shell, children }: PageBarsProps): ReactNode {
  const { t } = useTranslation();
  ensureEditorBarStyles();
  const caption = useHistoryCaption();
  // It uses nothing from the render, so the empty list of dependencies is right and the bars get
  // the same function each time.
  const send = useCallback((action: ToolbarAction) => {
    const act = (): void => toEditorFrame('toolbar:action', action);
    // Whoever only looks at a font is still choosing one: their next key is for the list.
    if (PREVIEWS.has(action.command)) act();
    else sendFromPress(act);
  }, []);
  // Without a value the action has no `value` field at all, while an empty string is still sent as
  // one.
  const act = useCallback(
    (command: CommandName, value?: string) => send(value === undefined ? { command } : { command, value }),
    [send],
  );
  // The name of the attribute is in a constant, which JSX takes only through a spread.
  return (
    <div className="pb-row" data-kind={page.kind} {...{ [NAMED_BAR_ATTR]: '' }} onMouseDown={keepInPage}>
      <BarButton
        icon={<Undo2 size={17} />}
        label={t('menus.undo')}
        data-testid="bar-undo"
        onClick={() => toEditorFrame('toolbar:undo')}
      />
      <BarButton
        icon={<Redo2 size={17} />}
        label={t('menus.redo')}
        data-testid="bar-redo"
        onClick={() => toEditorFrame('toolbar:redo')}
      />
      <span className="pb-line" />
      {page.kind !== 'sheet' && (
        <>
          <Toolbar {...shell} filePath={page.filePath} canEdit={page.canEdit} isDeck={page.kind === 'slides'} />
          <span className="pb-line" />
        </>
      )}
      <Suspense>
        {page.kind === 'sheet' ? (
          <SheetBar send={send} />
        ) : page.kind === 'doc' ? (
          <DocFormatBar page={{ ...page, act }} />
        ) : (
          <SelectionBar canEdit={page.canEdit} onSlide={page.kind === 'slides'} onAction={send} />
        )}
      </Suspense>
      {children}
      {caption}
    </div>
  );
}
