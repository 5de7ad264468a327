// Copies a text, and says so for a moment. It may stand in a box that a click opens.
import { type MouseEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { copyWords } from '../../core/host/copy-text.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import './pieces.css';

const SAID_MS = 1200;

export interface CopyButtonProps {
  label?: string;
  /** What it says once the text is there. */
  done?: string;
  getText(): string;
}

export function CopyButton({ label = 'Copy', done = 'Copied ✓', getText }: CopyButtonProps): ReactNode {
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const copy = async (event: MouseEvent): Promise<void> => {
    event.preventDefault();
    event.stopPropagation();
    if (!(await copyWords(getText()))) return;
    setCopied(true);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setCopied(false), SAID_MS);
  };
  return (
    <Button className="sa-copy" data-copied={isCopied || undefined} onClick={(event) => void copy(event)}>
      <span aria-live="polite">{isCopied ? done : label}</span>
    </Button>
  );
}
