// What is drawn over a page or a slide while it is shown, and the tools for it at its edge.
import { type MouseEvent, type ReactNode, useEffect, useState } from 'react';
import { AnnotationLayer } from './annotation-layer.tsx';
import { type AnnotationChoice, AnnotationTools, FIRST_CHOICE, sizeOf } from './annotation-tools.tsx';
import type { AnnotationTool, Ink } from './ink.ts';

export interface DrawnOverProps {
  ink: Ink;
  onInkChange(ink: Ink): void;
  /** In the hand whenever the tools are taken up; without one, the page itself is used first. */
  firstTool?: AnnotationTool;
  /** False: they are put away, and what was drawn stays. */
  hasTools?: boolean;
  /** A page lies below, no slide. */
  isPage?: boolean;
  /** Of the bar with the tools. */
  className?: string;
  /** Stands beside the tools. */
  children?: ReactNode;
}

const NO_INK: Ink = [];

export function DrawnOver(props: DrawnOverProps): ReactNode {
  const { ink, onInkChange, firstTool, hasTools = true, isPage, className = '', children } = props;
  const [choice, setChoice] = useState<AnnotationChoice>({ ...FIRST_CHOICE, tool: firstTool ?? null });
  useEffect(() => {
    if (hasTools && firstTool) setChoice((now) => ({ ...now, tool: now.tool ?? firstTool }));
  }, [hasTools, firstTool]);
  const tool = hasTools ? choice.tool : null;
  return (
    <>
      <div className="an-over" data-page={isPage} data-drawing={tool !== null || undefined}>
        <AnnotationLayer
          tool={tool ?? 'pen'}
          color={choice.color}
          size={sizeOf({ ...choice, tool })}
          ink={ink}
          onInkChange={onInkChange}
        />
      </div>
      {hasTools && (
        <div
          className={`an-bar ${className}`.trim()}
          data-busy={tool !== null || undefined}
          onMouseDown={leaveKeyboard}
        >
          <AnnotationTools
            isPage={isPage}
            choice={choice}
            hasInk={ink.length > 0}
            onChoose={setChoice}
            onClear={() => onInkChange(NO_INK)}
          />
          {children}
        </div>
      )}
    </>
  );
}

/** The next press of Space or Enter is for what is shown, not for the button that was pressed last. */
function leaveKeyboard(event: MouseEvent): void {
  event.preventDefault();
}
