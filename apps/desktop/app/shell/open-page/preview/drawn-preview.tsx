// Drawing over a page that is previewed alone. What was drawn stays on its words while the page is scrolled, and goes with
// the preview.
import { type ReactNode, useState } from 'react';
import { DrawnOver } from '../../../editor/annotation/drawn-over.tsx';
import type { Ink } from '../../../editor/annotation/ink.ts';
import './drawn-preview.css';

export function DrawnPreview({ isDrawing }: { isDrawing: boolean }): ReactNode {
  const [ink, setInk] = useState<Ink>([]);
  return <DrawnOver isPage firstTool="pen" hasTools={isDrawing} ink={ink} onInkChange={setInk} />;
}
