// Which AI calls are let through, and what the person is told of the others.
import { afterEach, expect, it, test, vi } from 'vitest';
import { isLocalContext } from '../host/host.ts';
import { showToast } from '../kit/notices/notices.ts';
import { aiCallOffered, decideAiGate, guardAiCall, setPrivateBlockedHandler } from './ai-gate.ts';
import { routesOf, setDeviceRoutes } from './ai-routing.ts';

vi.mock('../host/host.ts');
vi.mock('../kit/notices/notices.ts');

/**
 * Only local has a device entry, so this computer's model can still answer it in Private Mode,
 * while cloud then has nowhere to go.
 */
const manifest = { calls: { local: { device: { maxTokens: 1, temperature: 0 } }, cloud: {} } };

afterEach(() => vi.resetAllMocks());

it.each([
  ['cloud', 'online', 'server', null],
  ['cloud', 'ready', 'unavailable', 'offline'],
  ['local', 'ready', 'device', null],
  ['local', 'private online ready', 'device', null],
  ['local', 'private online', 'unavailable', 'private'],
  ['cloud', 'private online ready', 'unavailable', 'private'],
])('a %s call while %s goes to %s', (callId, state, target, reason) => {
  // The state is searched for words: "private online" sets two flags and leaves deviceModelReady
  // false, and "ready" alone means offline.
  const flags = {
    privateMode: state.includes('private'),
    online: state.includes('online'),
    deviceModelReady: state.includes('ready'),
  };
  expect(decideAiGate({ manifest, callId, ...flags })).toEqual({ target, block: reason !== null, reason });
});

// Before a handler is set, the refusal of cloud becomes a toast; afterwards local goes to the
// handler, so showToast stays at one call. The notice says starting because local has a device
// entry and the model isn't ready. aiCallOffered assumes a connection and a ready model, which
// lets local pass but not cloud.
it('refuses in Private Mode with one notice, and offers only what this computer can come to answer', () => {
  vi.mocked(isLocalContext).mockReturnValue(true);
  setDeviceRoutes({ manifest, deviceModelReady: false });
  expect(guardAiCall('cloud')).toBe(true);
  const [handler, retry] = [vi.fn(), () => {}];
  setPrivateBlockedHandler(handler);
  guardAiCall('local', retry);
  expect(handler).toHaveBeenCalledExactlyOnceWith({ callId: 'local', starting: true, retry });
  expect(showToast).toHaveBeenCalledOnce();
  expect(['local', 'cloud'].map(aiCallOffered)).toEqual([true, false]);
});

// An error empties the list just as a missing model does. With voices, audio.record needs no ready
// speech engine; audio.transcribe still does.
test.each([
  ['a model that is starting', {}, ['doc.define']],
  ['no model', { installed: false }, []],
  ['a model that could not start', { error: 'engine-failed' }, []],
  [
    'all engines',
    { pictures: 'ready', speech: 'ready' },
    ['doc.define', 'image-gen.draw', 'audio.record', 'audio.transcribe'],
  ],
  ['voices alone', { speech: 'fits', voices: true }, ['doc.define', 'audio.record']],
  ['a speech engine that isn’t fetched yet', { speech: 'fits' }, ['doc.define']],
])('with %s, doors lead to what can be answered', (_, status, offered) => {
  const { calls } = routesOf({
    installed: true,
    ready: false,
    variant: '',
    pictures: 'none',
    speech: 'none',
    ...status,
  }).manifest;
  // routesOf holds back only picture and audio calls, so doc.cite-lookup is missing from every row
  // because routingManifest has no entry for it.
  const asked = ['doc.define', 'doc.cite-lookup', 'image-gen.draw', 'audio.record', 'audio.transcribe'];
  expect(asked.filter((callId) => calls[callId])).toEqual(offered);
});
