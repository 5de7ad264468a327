// The pen in the corner of an open page. Under a finger it begins and ends the editing; otherwise it picks several things.
import { Check } from 'lucide-react';
import { type ReactNode, useEffect, useMemo } from 'react';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { toastObstacles } from '../../core/kit/place/toast-lift.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { LassoGlyph, MarqueeGlyph, PencilGlyph } from '../../editor/source/tool-glyphs.tsx';
import { commentsShown } from '../open-page/comments/comments-shown.ts';
import { isTouchDevice } from '../open-page/preview/full-screen.ts';
import { useAnswersCounted } from '../responses/answered-page.ts';
import { ResponsesPill, useResponsesPill } from '../responses/responses-pill.tsx';
import { editPenSettings } from './edit-pen.ts';
import { followSelection, type MultiSelectMode, mobileEditing, multiSelectMode } from './editor-selection.ts';
import './preview-edit-pen.css';

const CORNER_PX = 24;
/** One of the pen's tools, with the room after it. */
const TOOL_PX = 36;

/**
 * Reads the facts from the stores, lets editPenSettings decide what is offered, and draws that.
 * The responses pill is placed from here as well, because its room depends on the pen's width.
 */
export function PreviewEditPen({ html }: { html: string }): ReactNode {
  const { t } = useTranslation();
  const kind = useMemo(() => pageKindOfHtml(html), [html]);
  // The function that followSelection answers serves as the effect's cleanup. With no dependencies
  // it runs once for each mount, so unmounting the pen also ends picking and touch editing.
  useEffect(followSelection, []);
  useEffect(() => toastObstacles.update((count) => count + 1), []);
  useAnswersCounted();
  const showsResponsesPill = useResponsesPill();
  // Some of these facts come from hooks, so this must run on every render, before the early return
  // below.
  const pen = editPenSettings({
    isTouch: isTouchDevice(),
    mobileEditing: useStore(mobileEditing),
    multiSelectMode: useStore(multiSelectMode),
    isDocument: kind === 'doc' || kind === 'sheet',
    showsResponsesPill,
    showsComments: useStore(commentsShown),
  });
  // Hides the pen and the pill, but the effects above keep running, so the selection is still
  // followed while the comments are shown.
  if (pen.commentsPanelOpen) return null;
  // With both tools this is 24 + 72 + 16 = 112 pixels, with one 76. On a touch screen the pill
  // takes the corner instead, and the pen is raised above it.
  const besidePen = CORNER_PX + TOOL_PX * (pen.onEnterFreeform ? 2 : 1) + 16;

  const tool = (mode: MultiSelectMode, enter: () => void, icon: ReactNode) => (
    <IconButton
      label={t(`editor.select.${mode}`)}
      aria-pressed={pen.multiSelectMode === mode}
      onClick={() => {
        // The mode as this render saw it, so clearing the selection doesn't change it. A press on
        // the tool in use turns it off; a press on the other ends the first mode before the new
        // one begins.
        const wasOn = pen.multiSelectMode === mode;
        pen.onExit();
        if (!wasOn) enter();
        // Escape ends the picking there.
        editorFrame()?.focus();
      }}
    >
      {icon}
    </IconButton>
  );
  // A touch screen in preview shows only the edit button. Once editing, it shows the tools and a
  // button to finish. Elsewhere just the tools appear, and a document or sheet has no lasso.
  return (
    <>
      {showsResponsesPill && <ResponsesPill endOffset={isTouchDevice() ? CORNER_PX : besidePen} />}
      <div
        className="ep-pen"
        data-testid="preview-edit-pen-group"
        role="toolbar"
        data-lx-floats="pen"
        data-toast-avoid=""
        aria-label={t('editor.pen')}
        style={{ bottom: pen.bottomOffset }}
      >
        {pen.primaryLabel ? (
          <Button look="primary" onClick={pen.onEnterEdit}>
            <PencilGlyph size={16} />
            {t(pen.primaryLabel, { defaultValue: 'Edit page' })}
          </Button>
        ) : (
          tool('pick', pen.onEnterEdit, <MarqueeGlyph />)
        )}
        {pen.onEnterFreeform && tool('lasso', pen.onEnterFreeform, <LassoGlyph />)}
        {pen.mobileEditing && (
          <Button look="primary" onClick={pen.onExitMobileEditing}>
            <Check size={16} aria-hidden="true" />
            {t('editor.doneEditing')}
          </Button>
        )}
      </div>
    </>
  );
}
