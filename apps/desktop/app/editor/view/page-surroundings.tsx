// What the shell keeps around the page that is being edited: the menus at its elements, its zoom, the box for requests
// about all of it, and what the frame must know of them.
import { type ReactNode, type RefObject, useMemo } from 'react';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { useDocCommentViewBridge } from '../comments/comment-view.ts';
import { toEditorFrame } from '../frame/frame-target.ts';
import type { FrameMenusProps } from '../popup/frame-menus.tsx';
import { useEditorZoom } from './editor-zoom.ts';
import { useDocInsertReturn } from './insert-return.ts';
import { useStageReserve } from './stage-reserve.ts';

export interface SurroundingsProps extends Omit<FrameMenusProps, 'isSheet'> {
  /** Some AI work is running. */
  isAiBusy?: boolean;
  /** Starts AI work on the whole page, or answers false. Without it nothing is offered. */
  onAIPageEdit?(prompt: string): boolean;
}

const ZoomControl = lazyNamed(() => import('./zoom-control.tsx'), 'ZoomControl');
const FrameMenus = lazyNamed(() => import('../popup/frame-menus.tsx'), 'FrameMenus');
const PagePrompt = lazyNamed(() => import('../frame/page-prompt.tsx'), 'PagePrompt');

const ZOOM_OF_KIND = { slides: 'stage', doc: 'frame', sheet: 'off', page: 'off' } as const;

export function PageSurroundings({
  holder,
  content,
  isAiBusy = false,
  onAIPageEdit,
  ...menus
}: SurroundingsProps & { holder: RefObject<HTMLElement | null>; content: string }): ReactNode {
  const kind = useMemo(() => pageKindOfHtml(content), [content]);
  const zoom = useEditorZoom(holder, ZOOM_OF_KIND[kind], toEditorFrame);
  useStageReserve(holder, toEditorFrame);
  useDocInsertReturn();
  useDocCommentViewBridge(toEditorFrame);
  return (
    <>
      <FrameMenus {...menus} isSheet={kind === 'sheet'} />
      {onAIPageEdit && <PagePrompt isBusy={isAiBusy} onAIPageEdit={onAIPageEdit} />}
      <ZoomControl zoom={zoom} />
    </>
  );
}
