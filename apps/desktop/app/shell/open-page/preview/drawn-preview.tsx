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

export function DrawnPreview({ onEnd }: { onEnd(): void }): ReactNode {
  const [choice, setChoice] = useState<AnnotationChoice>({ ...FIRST_CHOICE, tool: 'pen' });
  const [ink, setInk] = useState<Ink>([]);
  const { tool, color } = choice;
  useEffect(() => {
    // The next press of the key leaves the preview.
    const leave = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.defaultPrevented) return;
      event.preventDefault();
      onEnd();
    };
    window.addEventListener('keydown', leave, true);
    return () => window.removeEventListener('keydown', leave, true);
  }, [onEnd]);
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
      <div className="dp-tools">
        <AnnotationTools
          isPage
          choice={choice}
          hasInk={ink.length > 0}
          onChoose={setChoice}
          onClear={() => setInk([])}
        />
      </div>
    </>
  );
}
