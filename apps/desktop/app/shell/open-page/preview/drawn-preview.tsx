// Drawing over a page that is previewed alone. What was drawn stays on its words while the page is scrolled, and goes with
// the preview.
import { type ReactNode, useEffect, useState } from 'react';
import { AnnotationLayer } from '../../../editor/annotation/annotation-layer.tsx';
import {
  type AnnotationChoice,
  AnnotationTools,
  FIRST_CHOICE,
  INK_SIZES,
} from '../../../editor/annotation/annotation-tools.tsx';
import type { Ink } from '../../../editor/annotation/ink.ts';
import './drawn-preview.css';

export function DrawnPreview({ isDrawing }: { isDrawing: boolean }): ReactNode {
  const [choice, setChoice] = useState<AnnotationChoice>({ ...FIRST_CHOICE, tool: 'pen' });
  const [ink, setInk] = useState<Ink>([]);
  const { color } = choice;
  const tool = isDrawing ? choice.tool : null;
  // Whoever takes it up again wants to draw.
  useEffect(() => {
    if (isDrawing) setChoice((now) => ({ ...now, tool: now.tool ?? 'pen' }));
  }, [isDrawing]);
  return (
    <>
      <div className="dp-ink" data-drawing={tool !== null || undefined}>
        <AnnotationLayer
          tool={tool ?? 'pen'}
          color={color}
          size={INK_SIZES[tool ?? 'pen']}
          ink={ink}
          onInkChange={setInk}
        />
      </div>
      {isDrawing && (
        <div className="dp-tools">
          <AnnotationTools
            isPage
            choice={choice}
            hasInk={ink.length > 0}
            onChoose={setChoice}
            onClear={() => setInk([])}
          />
        </div>
      )}
    </>
  );
}
