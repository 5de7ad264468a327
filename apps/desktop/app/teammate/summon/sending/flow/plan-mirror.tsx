// Behind the input line: the same text, with what each part of the sentence means marked in it.
import { type ReactNode, type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import type { PlanSpan, SendPlan } from '../../sentence/compile.ts';
import './plan-mirror.css';

export interface MirrorPart {
  text: string;
  k: PlanSpan['k'] | 'gap';
}

/** The text in pieces, letter for letter. */
export function mirrorParts(text: string, spans: readonly PlanSpan[]): MirrorPart[] {
  const parts: MirrorPart[] = [];
  let end = 0;
  const gap = (to: number) => to > end && parts.push({ text: text.slice(end, to), k: 'gap' });
  for (const span of spans) {
    const at = text.indexOf(span.text, end);
    if (at < 0) continue;
    gap(at);
    parts.push({ text: span.text, k: span.k });
    end = at + span.text.length;
  }
  gap(text.length);
  return parts;
}

export interface PlanMirrorProps {
  text: string;
  plan: SendPlan;
  input: RefObject<HTMLInputElement | null>;
}

export function PlanMirror({ text, plan, input }: PlanMirrorProps): ReactNode {
  const layer = useRef<HTMLDivElement>(null);
  const follow = useRef(() => {
    if (layer.current && input.current) layer.current.scrollLeft = input.current.scrollLeft;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a longer text scrolls the line.
  useLayoutEffect(() => follow.current(), [text]);
  useEffect(() => {
    const line = input.current;
    const events = ['scroll', 'keyup', 'input'] as const;
    for (const name of events) line?.addEventListener(name, follow.current);
    return () => {
      for (const name of events) line?.removeEventListener(name, follow.current);
    };
  }, [input]);
  return (
    <div ref={layer} className="sm-mirror" dir="auto" aria-hidden="true">
      {mirrorParts(text, plan.spans).map((part, at) => (
        // Pieces have no name but their place.
        <span key={at} data-k={part.k === 'gap' || part.k === 'plain' ? undefined : part.k}>
          {part.text}
        </span>
      ))}
    </div>
  );
}
