// Vyr watches what is typed: where the caret is, and whether there is something to read.

import { type RefObject, useEffect, useState } from 'react';
import { faceBus } from '../face/face-bus.ts';
import type { Point } from '../face/looking.ts';

/** What decides where a text breaks. */
const MIRRORED = [
  ...['boxSizing', 'width', 'direction', 'textAlign', 'textIndent', 'textTransform', 'tabSize'],
  ...['borderTopWidth', 'borderRightWidth', 'borderBottomWidth', 'borderLeftWidth', 'borderStyle'],
  ...['paddingTop', 'paddingRight', 'paddingBottom', 'paddingLeft'],
  ...['fontFamily', 'fontSize', 'fontStyle', 'fontWeight', 'fontStretch', 'fontVariant', 'fontFeatureSettings'],
  ...['lineHeight', 'letterSpacing', 'wordSpacing', 'unicodeBidi'],
] as const satisfies readonly (keyof CSSStyleDeclaration)[];

type Field = HTMLTextAreaElement | HTMLInputElement;

let box: HTMLElement | undefined;

/** Where the caret stands in the window; null when it can't be told. */
export function caretPoint(field: Field): Point | null {
  try {
    box ??= measuringBox();
    const style = getComputedStyle(field);
    for (const property of MIRRORED) box.style[property] = style[property];
    const marker = document.createElement('span');
    marker.textContent = '\u200b';
    box.replaceChildren(field.value.slice(0, field.selectionEnd ?? field.value.length), marker);
    document.body.append(box);
    const { offsetLeft, offsetTop } = marker;
    box.remove();
    const line = Number.parseFloat(style.lineHeight) || 1.4 * Number.parseFloat(style.fontSize) || 20;
    const { left, top, right, bottom } = field.getBoundingClientRect();
    return {
      x: held(left + offsetLeft - field.scrollLeft, left, right),
      y: held(top + offsetTop - field.scrollTop + line / 2, top, bottom),
    };
  } catch {
    return null;
  }
}

/** Tells the faces where the caret is, at most once a frame. */
export function useCaretGaze(field: RefObject<Field | null>): void {
  useEffect(() => {
    let frame = 0;
    const measure = () => {
      frame = 0;
      const { current } = field;
      if (!current?.value || document.activeElement !== current) return;
      const point = caretPoint(current);
      if (point) faceBus.emit({ kind: 'caret', ...point });
    };
    const hear = ({ target }: Event) => {
      if (target === field.current) frame ||= requestAnimationFrame(measure);
    };
    const events = ['input', 'keyup', 'click', 'select'];
    for (const event of events) document.addEventListener(event, hear, true);
    return () => {
      for (const event of events) document.removeEventListener(event, hear, true);
      cancelAnimationFrame(frame);
    };
  }, [field]);
}

/** Whether somebody is in the chat's field. */
export function useIsAtField(): boolean {
  const [isThere, setThere] = useState(isAtField);
  useEffect(() => {
    const look = () => setThere(isAtField());
    // The focus is on its way to the next element while the last one loses it.
    const lookNext = () => queueMicrotask(look);
    document.addEventListener('focusin', look);
    document.addEventListener('focusout', lookNext);
    look();
    return () => {
      document.removeEventListener('focusin', look);
      document.removeEventListener('focusout', lookNext);
    };
  }, []);
  return isThere;
}

function isAtField(): boolean {
  return document.activeElement?.hasAttribute('data-chat-field') ?? false;
}

function measuringBox(): HTMLElement {
  const made = document.createElement('div');
  made.ariaHidden = 'true';
  made.style.cssText =
    'position:absolute;top:0;left:-9999px;visibility:hidden;overflow:hidden;white-space:pre-wrap;overflow-wrap:break-word';
  return made;
}

function held(value: number, least: number, greatest: number): number {
  return Math.min(greatest, Math.max(least, value));
}
