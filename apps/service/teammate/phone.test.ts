// A notification's button answers one ask, once, from the phone that got it.
import { afterEach, expect, test, vi } from 'vitest';
import { asked, lineOf, place, playOnService, restartService, WORKSPACE } from './test-road.ts';

playOnService();

// Gives the real clock back even if a test fails while Date.now is frozen.
afterEach(() => void vi.restoreAllMocks());

/**
 * Twenty characters, within the 16 to 200 letters, digits, hyphens and underscores that the
 * service accepts as a phone's token.
 */
const PHONE = 'phone-of-ben-0000000';

interface Push {
  id: number;
  body: string;
  actions: { url: string }[];
}

/**
 * Asks for notifications with an id above after. With none at hand the service holds the request
 * for up to 20 seconds, so an empty answer comes late.
 */
async function pushes(after = 0): Promise<Push[]> {
  const address = `${place().origin}/api/v1/scripted-phone/pushes/${PHONE}?after=${after}`;
  return ((await (await fetch(address)).json()) as { pushes: Push[] }).pushes;
}

test('the token of a notification’s button is good for one press, on that phone, by that person', async () => {
  const [ben, chiara] = await Promise.all(['ben', 'chiara'].map(lineOf));
  const route = 'POST /teammate/w3/phone/devices';
  expect(await ben!.ask(route, {}, { body: { token: PHONE } })).toEqual({ ok: true });
  const { ask, ben: computer } = await asked();
  // The notification only goes out once Ben's computer has found something, so the test waits for
  // the offer first.
  await expect.poll(() => computer.call('agent:openOffer', [ask.targets[0]!.id])).not.toBeNull();

  const [send] = (await pushes())[0]!.actions;
  // The button's address is a path without a host, which URL wouldn't parse alone, so the query is
  // cut off by hand. The token stands in it as at.
  const query = new URLSearchParams(send!.url.split('?')[1]);
  const body = { token: query.get('at')!, askId: ask.id, action: 'send', device: PHONE };
  // Gives true, or the reason of the refusal; change replaces single fields of a valid press.
  const redeem = async (line = ben!, change: object = {}) => {
    const { ok, reason } = await line.ask(
      'POST /teammate/w3/phone/redeem',
      {},
      { body: { ...body, ...change } },
    );
    return reason ?? ok;
  };
  // Each of the first three tries has one thing wrong: the person, the action or the phone. None
  // of them uses the token up, so the fourth still works, and the fifth finds it gone.
  expect(await redeem(chiara)).toBe('unknown');
  expect(await redeem(ben, { action: 'look' })).toBe('other-ask');
  expect(await redeem(ben, { device: 'another' })).toBe('other-device');
  expect(await redeem()).toBe(true);
  expect(await redeem()).toBe('unknown');
});

test('each ask is told once, also two in one moment and after a restart, and none while that is switched off', async () => {
  const [ada, ben] = await Promise.all(['ada', 'ben'].map(lineOf));
  await ben!.ask('POST /teammate/w3/phone/devices', {}, { body: { token: PHONE } });
  const publicKey = Buffer.alloc(32, 'b').toString('base64');
  const computer = { name: 'Studio', kind: 'agent', platform: 'linux', publicKey } as const;
  const { device } = await ben!.ask('POST /teammate/devices', {}, { body: computer });
  const ask = async (text: string) => {
    const body = { workspaceId: WORKSPACE, scope: 'person', toUserId: 'ben', text } as const;
    return (await ada!.ask('POST /teammate/asks', {}, { body })).ask.targets[0]!.id;
  };
  // Plays the computer that reports a search result. Calling it again for the same target is a
  // later search, which must not notify again.
  const find = (target: string) => {
    const body = { deviceId: device.id, sealed: {}, rev: 1, searchedAt: new Date().toISOString() };
    return ben!.ask('POST /teammate/targets/:target/offer', { target }, { body });
  };
  const words = async (after?: number) => (await pushes(after)).map(({ body }) => body);

  const both = [await ask('the lease'), await ask('the plan')];
  // With the clock frozen, both notifications fall into one millisecond. Their ids still have to
  // differ: the first gets the time itself, the second that time plus one.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now());
  for (const target of both) await find(target);
  expect(await words()).toEqual(['the lease', 'the plan']);
  // Asking for what came after the first would miss the second if the two shared an id.
  expect(await words((await pushes())[0]!.id)).toEqual(['the plan']);
  vi.restoreAllMocks();

  // The notifications themselves are only in memory and are gone now. The phone and the marks on
  // asks already told are stored, so repeating the search for both must bring nothing.
  await restartService();
  await ben!.ask('PATCH /teammate/alerts', {}, { body: { askedMe: false } });
  const unheard = await ask('the photos');
  // The photos are marked as told although alerts are off, so switching them on again doesn't
  // bring that notification later.
  for (const target of [...both, unheard]) await find(target);
  await ben!.ask('PATCH /teammate/alerts', {}, { body: { askedMe: true } });
  await find(await ask('the logo'));
  // A rule of theirs sends it at once.
  const ruled = await ask('the flag');
  await find(ruled);
  const sent = { deviceId: device.id, decision: 'send', auto: true } as const;
  // The flag did get a notification, but it is answered before the phone asks, and answered ones
  // are filtered out when fetched.
  await ben!.ask('POST /teammate/targets/:target/decide', { target: ruled }, { body: sent });
  // Only the logo is left: it was found with alerts on and nobody has answered it.
  expect(await words()).toEqual(['the logo']);
});
