// Which AI calls are let through, and what the person is told of the others.
import { afterEach, expect, it, vi } from 'vitest';
import { isLocalContext } from '../host/host.ts';
import { showToast } from '../kit/notices/notices.ts';
import { aiCallOffered, decideAiGate, guardAiCall, setPrivateBlockedHandler } from './ai-gate.ts';
import { setDeviceRoutes } from './ai-routing.ts';

vi.mock('../host/host.ts');
vi.mock('../kit/notices/notices.ts');

const manifest = { calls: { local: { device: {} }, cloud: {} } };

afterEach(() => vi.resetAllMocks());

it.each([
  ['cloud', 'online', 'server', null],
  ['cloud', 'ready', 'unavailable', 'offline'],
  ['local', 'ready', 'device', null],
  ['local', 'private online ready', 'device', null],
  ['local', 'private online', 'unavailable', 'private'],
  ['cloud', 'private online ready', 'unavailable', 'private'],
])('a %s call while %s goes to %s', (callId, state, target, reason) => {
  const flags = {
    privateMode: state.includes('private'),
    online: state.includes('online'),
    deviceModelReady: state.includes('ready'),
  };
  expect(decideAiGate({ manifest, callId, ...flags })).toEqual({ target, block: reason !== null, reason });
});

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
