// The pen in the corner of an open page. Under a finger it begins and ends the editing; otherwise it picks several things.
import { Check, LassoSelect, Pencil, SquareDashedMousePointer } from 'lucide-react';
import { type ReactNode, useEffect, useMemo } from 'react';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { commentsShown } from '../open-page/comments/comment-widget.ts';
import { isTouchDevice } from '../open-page/preview/full-screen.ts';
import { editPenSettings } from './edit-pen.ts';
import { followSelection, type MultiSelectMode, mobileEditing, multiSelectMode } from './editor-selection.ts';
import './preview-edit-pen.css';

export function PreviewEditPen({ html }: { html: string }): ReactNode {
  const { t } = useTranslation();
  const kind = useMemo(() => pageKindOfHtml(html), [html]);
  useEffect(followSelection, []);
  const pen = editPenSettings({
    isTouch: isTouchDevice(),
    mobileEditing: useStore(mobileEditing),
    multiSelectMode: useStore(multiSelectMode),
    isDocument: kind === 'doc' || kind === 'sheet',
    showsComments: useStore(commentsShown),
  });
  if (pen.commentsPanelOpen) return null;

  const tool = (mode: MultiSelectMode, enter: () => void, icon: ReactNode) => (
    <IconButton
      label={t(`editor.select.${mode}`)}
      aria-pressed={pen.multiSelectMode === mode}
      onClick={() => {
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
  return (
    <div
      className="ep-pen"
      data-testid="preview-edit-pen-group"
      role="toolbar"
      data-lx-floats="pen"
      data-toast-avoid=""
      aria-label={t('editor.pen')}
      style={{ insetInlineEnd: pen.rightOffset, bottom: pen.bottomOffset }}
    >
      {pen.primaryLabel ? (
        <Button look="primary" onClick={pen.onEnterEdit}>
          <Pencil size={16} aria-hidden="true" />
          {t(pen.primaryLabel, { defaultValue: 'Edit page' })}
        </Button>
      ) : (
        tool('pick', pen.onEnterEdit, <SquareDashedMousePointer size={17} />)
      )}
      {pen.onEnterFreeform && tool('lasso', pen.onEnterFreeform, <LassoSelect size={17} />)}
      {pen.mobileEditing && (
        <Button look="primary" onClick={pen.onExitMobileEditing}>
          <Check size={16} aria-hidden="true" />
          {t('editor.doneEditing')}
        </Button>
      )}
    </div>
  );
}
