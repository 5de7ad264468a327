// The values under the pointer, in a box above what they belong to.
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import './charts.css';

export interface Reading {
  title: string;
  sub?: string | undefined;
  values: readonly { name?: string | undefined; text: string; color?: string | undefined }[];
}

/** The same in one line, for screen readers. */
export function readingText({ title, sub, values }: Reading): string {
  const words = values.map(({ name, text }) => (name ? `${name} ${text}` : text));
  return `${[title, sub].filter(Boolean).join(', ')}: ${words.join(', ')}`;
}

const GAP = 6;

/** Stands above its parent element, or under it where there is no room. Nothing cuts it off. */
export function Readout({ title, sub, values }: Reading): ReactNode {
  const box = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const node = box.current!;
    if (!node.matches(':popover-open')) node.showPopover();
    const over = node.parentElement!.getBoundingClientRect();
    const { width, height } = node.getBoundingClientRect();
    const left = over.left + over.width / 2 - width / 2;
    const top = over.top - height - GAP;
    node.style.left = `${Math.max(GAP, Math.min(left, document.documentElement.clientWidth - width - GAP))}px`;
    node.style.top = `${top < GAP ? over.bottom + GAP : top}px`;
  });
  return (
    <div ref={box} popover="manual" className="sac-readout" aria-hidden="true">
      <b>{title}</b>
      {sub && <small>{sub}</small>}
      {values.map(({ name, text, color }, index) => (
        <span key={index}>
          {color && <i style={{ background: color }} />}
          {name && <span>{name}</span>}
          <b>{text}</b>
        </span>
      ))}
    </div>
  );
}
