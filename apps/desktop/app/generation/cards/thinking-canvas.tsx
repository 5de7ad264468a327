// A small drawing that is drawn anew with each step, and the marks beside the steps.
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';

/**
 * Each string is one stroke, and strokes start in this order, 140 ms apart. The circles end .1
 * beside their start, because an arc that ends exactly where it began isn't drawn.
 */
const ART: Readonly<Record<string, string[]>> = {
  read: ['M36 34h88', 'M36 52h88', 'M36 70h64', 'M36 88h40'],
  compose: ['M30 24h100v72H30z', 'M63 24v72', 'M97 24v72', 'M30 48h100', 'M30 72h100'],
  light: [
    'M80 44a16 16 0 1 0 .1 0',
    'M80 20v12',
    'M80 88v12',
    'M40 60h12',
    'M108 60h12',
    'M52 32l8 8',
    'M100 80l8 8',
  ],
  colour: ['M52 74a16 16 0 1 0 .1 0', 'M80 30a16 16 0 1 0 .1 0', 'M108 74a16 16 0 1 0 .1 0'],
  draw: ['M42 94c18-30 44-44 62-62l10 10C96 60 78 82 42 94z', 'M96 40l10 10'],
};

/** A framed picture with a hill and a sun. */
const ART_DONE = ['M28 20h104v80H28z', 'M28 84c20-26 34-30 50-14s30 8 54-8', 'M106 36a8 8 0 1 0 .1 0'];

/**
 * `key={step}` makes a new svg for each step, which starts the strokes' animations again.
 * `pathLength` sets every stroke's length to 1, so that long and short ones can share one dash
 * pattern.
 */
export function ThinkingCanvas({ step }: { step: string }): ReactNode {
  const lines = Object.hasOwn(ART, step) ? ART[step]! : ART_DONE;
  return (
    <div className="gtc" aria-hidden="true">
      <svg key={step} viewBox="0 0 160 120" fill="none" stroke="currentColor">
        {lines.map((line, at) => (
          <path key={line} d={line} pathLength={1} style={{ animationDelay: `${at * 140}ms` }} />
        ))}
      </svg>
    </div>
  );
}

/**
 * `done` wins over `quiet`, which only matters for the open mark; `small` only changes the check.
 */
export function Mark(props: { done: boolean; small?: boolean; quiet?: boolean }): ReactNode {
  if (props.done) return <Check className="gtm" size={props.small ? 13 : 17} aria-hidden="true" />;
  return <span className={props.quiet ? 'gtm gtm-ring' : 'gtm gss-dot'} aria-hidden="true" />;
}
