// A notification's button answers one ask, once, from the phone that got it.
import { expect, test } from 'vitest';
import { asked, lineOf, place, playOnService } from './test-road.ts';

playOnService();

const PHONE = 'phone-of-ben-0000000';

test('the token of a notification’s button is good for one press, on that phone, by that person', async () => {
  const [ben, chiara] = await Promise.all(['ben', 'chiara'].map(lineOf));
  const route = 'POST /teammate/w3/phone/devices';
  expect(await ben!.ask(route, {}, { body: { token: PHONE } })).toEqual({ ok: true });
  const { ask, ben: computer } = await asked();
  await expect.poll(() => computer.call('agent:openOffer', [ask.targets[0]!.id])).not.toBeNull();

  const address = `${place().origin}/api/v1/scripted-phone/pushes/${PHONE}?after=0`;
  const { pushes } = (await (await fetch(address)).json()) as { pushes: { actions: { url: string }[] }[] };
  const [send] = pushes[0]!.actions;
  const query = new URLSearchParams(send!.url.split('?')[1]);
  const body = { token: query.get('at')!, askId: ask.id, action: 'send', device: PHONE };
  const redeem = async (line = ben!, change: object = {}) => {
    const { ok, reason } = await line.ask(
      'POST /teammate/w3/phone/redeem',
      {},
      { body: { ...body, ...change } },
    );
    return reason ?? ok;
  };
  expect(await redeem(chiara)).toBe('unknown');
  expect(await redeem(ben, { action: 'look' })).toBe('other-ask');
  expect(await redeem(ben, { device: 'another' })).toBe('other-device');
  expect(await redeem()).toBe(true);
  expect(await redeem()).toBe('unknown');
});
