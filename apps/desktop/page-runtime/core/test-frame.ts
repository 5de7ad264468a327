/**
 * For tests: a page in an editing frame whose shell writes down what it hears.
 *
 *   const { posted, hear } = openFrame('<p>one</p>');
 *   hear('selection:clear');
 *   posted('element-deselected')   // the payloads of that channel
 */
import type { FrameChannel, FrameToHost, HostChannel, HostToFrame } from '#shared/frame/frame-channels.ts';
import {
  setDeckShellOn,
  setDocShellOn,
  setGenerationLock,
  setMobileEditingEngaged,
  setReadOnlyState,
} from './frame/frame-state.ts';
import { replaceHost } from './frame/host-link.ts';
import { beginFrame } from './frame/test-mode.ts';
import { clearMultiSelection } from './multi-selection/multi-selection.ts';
import { deselectElement } from './selection/element-selection.ts';

export interface TestFrame {
  posted<C extends FrameChannel>(channel: C): FrameToHost[C][];
  /** The channels of everything posted, in order. */
  channels(): string[];
  hear<C extends HostChannel>(channel: C, ...args: HostToFrame[C]): void;
  /** The first element that matches. */
  at<E extends HTMLElement = HTMLElement>(selector: string): E;
}

export function openFrame(body: string): TestFrame {
  const messages: { channel: string; payload: unknown }[] = [];
  replaceHost(() => {});
  deselectElement();
  clearMultiSelection(true);
  beginFrame();
  setReadOnlyState(false, 'offline');
  setGenerationLock(false, '');
  setDocShellOn(false);
  setDeckShellOn(false);
  setMobileEditingEngaged(false);
  const hear = replaceHost((channel, args) => messages.push({ channel, payload: structuredClone(args[0]) }));
  document.body.innerHTML = body;
  return {
    posted: <C extends FrameChannel>(channel: C) =>
      messages.filter((message) => message.channel === channel).map(({ payload }) => payload as FrameToHost[C]),
    channels: () => messages.map(({ channel }) => channel),
    hear: (channel, ...args) => hear(channel, args),
    at: <E extends HTMLElement>(selector: string) => {
      const el = document.querySelector<E>(selector);
      if (!el) throw new Error(`nothing on the page matches ${selector}`);
      return el;
    },
  };
}

/** A press, a release and a click of the main button in the middle of an element, as the browser sends them. */
export function clickOn(el: Element, more: MouseEventInit = {}): void {
  const box = el.getBoundingClientRect();
  const at = {
    bubbles: true,
    cancelable: true,
    composed: true,
    clientX: box.left + box.width / 2,
    clientY: box.top + box.height / 2,
    detail: 1,
    ...more,
  };
  for (const type of ['mousedown', 'mouseup', 'click']) el.dispatchEvent(new MouseEvent(type, at));
}
