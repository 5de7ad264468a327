/*
 * Sends message events to the window as the shell would and checks who hears them: the handlers
 * registered with onHostMessage, the page's own listeners, or both. The link is installed once,
 * before any test adds a page listener, so it sees each message first and can withhold it.
 * Handlers stay registered from test to test, so the tests use different channels.
 */
import { expect, test, vi } from 'vitest';
import { FRAME_IPC } from '#shared/frame/frame-envelope.ts';
import { installHostLink, onHostMessage } from './host-link.ts';

// The shell's place is taken by the window that holds the test.
installHostLink(window);

/**
 * Dispatching is synchronous, so the page's listener can be removed straight away. Values in
 * `from` override the shell's window and origin.
 */
function arrives(data: unknown, from: Partial<MessageEventInit> = {}): { seenByPage: boolean } {
  const page = vi.fn();
  addEventListener('message', page);
  dispatchEvent(new MessageEvent('message', { data, source: parent, origin: location.origin, ...from }));
  removeEventListener('message', page);
  return { seenByPage: page.mock.calls.length > 0 };
}

const envelope = (channel: string, ...args: unknown[]) => ({ type: FRAME_IPC, channel, args });

test("a message of the shell reaches its handlers and never the page's scripts", () => {
  const strings = vi.fn();
  onHostMessage('set-i18n', strings);
  const { seenByPage } = arrives(envelope('set-i18n', { aiEdit: 'Bearbeiten' }));
  expect(strings).toHaveBeenCalledWith({ aiEdit: 'Bearbeiten' });
  expect(seenByPage).toBe(false);
});

test.each([
  ['another window', { source: window }],
  ['another origin', { origin: 'https://elsewhere.example' }],
])('an envelope from %s is no message of the shell', (_from, where) => {
  const clear = vi.fn();
  onHostMessage('selection:clear', clear);
  // The page still receives such a message, as it may be part of its own traffic.
  expect(arrives(envelope('selection:clear'), where).seenByPage).toBe(true);
  expect(clear).not.toHaveBeenCalled();
});

test('what the shell says while the page loads, and then its scripts, is heard in its order once all is there', () => {
  const heard = vi.fn();
  onHostMessage('deck:configure', heard);
  const page = document.implementation.createHTMLDocument();
  const state = vi.spyOn(page, 'readyState', 'get').mockReturnValue('loading');
  const frame = Object.assign(new EventTarget(), { document: page, parent, origin: location.origin });
  installHostLink(frame as never);
  const say = (enabled: boolean) => {
    const data = envelope('deck:configure', { enabled });
    frame.dispatchEvent(new MessageEvent('message', { data, source: parent, origin: location.origin }));
  };
  say(true);
  // At "interactive" the markup is parsed, but deferred scripts may still have to run, so messages
  // keep waiting until DOMContentLoaded.
  state.mockReturnValue('interactive');
  say(false);
  expect(heard).not.toHaveBeenCalled();
  page.dispatchEvent(new Event('DOMContentLoaded'));
  say(true);
  expect(heard.mock.calls).toEqual([[{ enabled: true }], [{ enabled: false }], [{ enabled: true }]]);
});

test("a collaborator's operation may come on its own", () => {
  const applied = vi.fn();
  onHostMessage('apply-remote-operation', applied);
  const op = { type: 'setText', elementId: 'a', timestamp: 1, newText: 'x' };
  // No envelope here: the operation stands under its own key instead of in args.
  arrives({ type: 'apply-remote-operation', op });
  expect(applied).toHaveBeenCalledWith(op);
});

test('a handler that fails does not keep the others from hearing', () => {
  const second = vi.fn();
  // Swallows one warning, to keep the expected failure out of the test output.
  vi.spyOn(console, 'warn').mockImplementationOnce(() => {});
  onHostMessage('toolbar:undo', () => {
    throw new Error('broken');
  });
  onHostMessage('toolbar:undo', second);
  arrives(envelope('toolbar:undo'));
  expect(second).toHaveBeenCalledOnce();
});

test('page scripts that patch the browser after the start read nothing of a message', () => {
  const stolen: unknown[] = [];
  // The originals are kept, both for the patches to call and to be put back afterwards.
  const { isArray } = Array;
  const iterator = Array.prototype[Symbol.iterator];
  const heard = vi.fn();
  onHostMessage('mount-comment-widget', heard);
  Array.isArray = ((value: unknown) => {
    stolen.push(value);
    return isArray(value);
  }) as typeof isArray;
  Array.prototype[Symbol.iterator] = function (this: unknown[]) {
    stolen.push(this);
    return iterator.call(this);
  } as typeof iterator;
  const event = new MessageEvent('message', {
    data: envelope('mount-comment-widget', { internalPageId: 'secret' }),
    source: parent,
    origin: location.origin,
  });
  try {
    // Forgets what the setup itself has passed through the patches, so only the handling of the
    // event is recorded.
    stolen.length = 0;
    dispatchEvent(event);
  } finally {
    // Restored before the check, because the test tools use these functions too.
    Array.isArray = isArray;
    Array.prototype[Symbol.iterator] = iterator;
  }
  expect(JSON.stringify(stolen)).not.toContain('secret');
});
