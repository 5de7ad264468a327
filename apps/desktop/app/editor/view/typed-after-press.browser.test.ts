/*
 * Plays somebody who types in the shell after pressing the page, and checks which of those keys
 * reach the page. An iframe with a stubbed `send` stands for the page, and `send` and `done` both
 * write into `heard`, so one array shows what arrived and in which order. Whether the keyboard
 * moves before or after the page tells of the press varies, as either can come first.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { type FrameTarget, setEditorFrame } from '../frame/frame-target.ts';
import { returnKeyboard } from './keyboard-return.ts';
import { followPagePresses } from './typed-after-press.ts';

let stop: AbortController;
let followPress: ReturnType<typeof followPagePresses>;
let frame: FrameTarget;
/** What the page hears, in its order. */
let heard: unknown[];

beforeEach(() => {
  stop = new AbortController();
  followPress = followPagePresses(stop.signal);
  heard = [];
  frame = document.body.appendChild(document.createElement('iframe')) as unknown as FrameTarget;
  frame.send = (_channel, ...args) => heard.push((args[0] as { value?: string } | undefined)?.value);
  setEditorFrame(frame);
});
afterEach(() => {
  stop.abort();
  setEditorFrame(null);
  document.body.replaceChildren();
});

/** A little after the last key. */
const pressed = () => ({ at: performance.timeOrigin + performance.now() + 5, ago: 0 });
const done = () => heard.push('yours');
/**
 * `followPagePresses` decides at a blur of the window itself whether the page has taken the
 * keyboard, so the frame must have the focus before this event is sent.
 */
const takeKeyboard = () => {
  frame.focus();
  window.dispatchEvent(new FocusEvent('blur'));
};

test.each([
  ['input', 'before the keyboard has left', true],
  ['input', 'once the keyboard has left', false],
  ['textarea', 'before the keyboard has left', true],
])(
  'what was typed in an %s since the page was pressed goes to the page, if it tells of that %s',
  async (name, _when, isToldFirst) => {
    const field = document.body.appendChild(document.createElement(name)) as HTMLInputElement;
    const values: string[] = [];
    field.focus();
    await userEvent.keyboard('May');
    const press = pressed();
    await userEvent.keyboard(' of');
    field.addEventListener('input', () => values.push(field.value));
    if (isToldFirst) followPress(press, done);
    await userEvent.keyboard('f');
    takeKeyboard();
    if (!isToldFirst) followPress(press, done);
    expect(field.value).toBe('May');
    // The listener came after " of", so it first hears the last "f". Then all four keys go in one
    // step, back to the value before the earliest of them.
    expect(values).toEqual(['May off', 'May']);
    expect(heard).toEqual([' off', 'yours']);
  },
);

test('letters for which nobody in the shell has a use follow the press, too', async () => {
  // A button has no use for letters, so they are noted without a field and nothing is taken out. A
  // space or an Enter would press it and isn't noted.
  document.body.appendChild(document.createElement('button')).focus();
  const press = pressed();
  await userEvent.keyboard('so');
  takeKeyboard();
  followPress(press, done);
  expect(heard).toEqual(['so', 'yours']);
});

test.each([
  ['a password', 'password', takeKeyboard],
  ['what was typed before the shell gave it the keyboard', 'text', returnKeyboard],
])('a page that claims to be pressed doesn’t get %s', async (_what, type, leave) => {
  const field = document.body.appendChild(document.createElement('input'));
  field.type = type;
  field.focus();
  const press = pressed();
  await userEvent.keyboard('secret');
  leave();
  heard = [];
  followPress(press, done);
  expect(field.value).toBe('secret');
  expect(heard).toEqual(['yours']);
});
