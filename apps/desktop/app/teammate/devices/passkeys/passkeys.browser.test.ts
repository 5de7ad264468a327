/*
 * Runs the passkey code against a real browser with a virtual authenticator, which DevTools
 * commands add before each test and remove afterwards. The first two tests perform whole
 * ceremonies and check the results with the shared WebAuthn functions, the second with a stubbed
 * `fetch` in place of the service. The last two need no authenticator: they feed made-up errors
 * and credential texts to the native side.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { fromBase64Url } from '#shared/crypto/base64.ts';
import { credentialIn, isClientDataFor, isSignedByPasskey } from '#shared/crypto/web-authn.ts';
import type { CredentialJSON, PasskeyOptions } from '#shared/service/passkeys.ts';
import { NativeCallError } from '../../../core/phone/bridge.ts';
import { addPasskey, forgetPasskeysHere, isPasskeyDuplicate } from './add-passkey.ts';
import { bytesToB64u } from './credential-json.ts';
import { credentialFromNative, fromNativeError } from './native-passkeys.ts';
import { passkeySupport } from './passkey-support.ts';
import { browserWebAuthn, shellWebAuthn } from './unlock-key.ts';

/**
 * Narrowed to the one method used here. Only the command that adds an authenticator has its
 * `authenticatorId` read.
 */
const devtools = cdp() as unknown as {
  send(method: string, given?: object): Promise<{ authenticatorId: string }>;
};
let authenticatorId: string;

// Each test gets an authenticator of its own, so a passkey made in one can't count as a duplicate
// in another.
beforeEach(async () => {
  await devtools.send('WebAuthn.enable');
  // 'internal' makes it a platform authenticator, which the support check and the unlock key need.
  // With `isUserVerified` it passes verification without a person at the prompt.
  const options = {
    protocol: 'ctap2',
    transport: 'internal',
    hasResidentKey: true,
    hasUserVerification: true,
    isUserVerified: true,
  };
  ({ authenticatorId } = await devtools.send('WebAuthn.addVirtualAuthenticator', { options }));
});
afterEach(async () => {
  // The stubbed `fetch` must not outlive its test.
  vi.unstubAllGlobals();
  await devtools.send('WebAuthn.removeVirtualAuthenticator', { authenticatorId });
});

const challenge = crypto.getRandomValues(new Uint8Array(32));
const rpId = location.hostname;

test('this device’s own unlock signs what a computer can check', async () => {
  expect(await passkeySupport()).toMatchObject({ webauthn: true, platform: true });
  const unlock = browserWebAuthn()!;
  expect([await unlock.available(), unlock.rpId()]).toEqual([true, rpId]);
  // The user id has exactly 64 characters, the longest that `browserWebAuthn` takes without
  // cutting it.
  const { credId, spki } = (await unlock.create('u'.repeat(64), challenge, rpId))!;
  const proof = (await unlock.get(credId, challenge, rpId))!;
  expect(await isSignedByPasskey(spki, proof, { challenge, rpId })).toBe(true);
  // The same proof must fail against another challenge, otherwise an old signature could be used
  // again.
  expect(await isSignedByPasskey(spki, proof, { challenge: new Uint8Array(32), rpId })).toBe(false);
});

test('a passkey for the account is made as the service asks, once for each device', async () => {
  // `rp` has no id, so the browser takes the page's host. That is why the credential is checked
  // against `rpId` below.
  const options: PasskeyOptions = {
    rp: { name: 'Lumivex' },
    user: { id: 'YWRh', name: 'ada', displayName: 'Ada' },
    challenge: bytesToB64u(challenge),
    pubKeyCredParams: [{ type: 'public-key', alg: -7 }],
    authenticatorSelection: { userVerification: 'required' },
  };
  let made: CredentialJSON | undefined;
  const answers: Record<string, (body: never) => unknown> = {
    '/api/v1/passkeys/register/options': () => options,
    '/api/v1/passkeys/register': ({ response }: { response: CredentialJSON }) => {
      made = response;
      return { id: response.id, createdAt: 'now' };
    },
  };
  // Picks the answer by path, whatever host `apiUrl` puts in front. The answers are functions, so
  // a later change to `options` reaches the next request.
  vi.stubGlobal('fetch', async (address: string, { body }: { body: string }) =>
    Response.json(answers[new URL(address, location.href).pathname]!(JSON.parse(body) as never)),
  );
  // With no `on` given, 'device' is the default.
  const row = await addPasskey({}, 'ada');
  expect(row).toMatchObject({ id: made!.id, onDevice: true });
  const { clientDataJSON, attestationObject } = made!.response;
  expect(credentialIn(fromBase64Url(attestationObject)!)?.isFor(rpId)).toBe(true);
  const asked = { type: 'webauthn.create', challenge, rpId } as const;
  expect(isClientDataFor(fromBase64Url(clientDataJSON)!, asked)).toBe(true);
  const marks = ['lx_passkey_here:ada', 'lx_passkey_here'];
  expect(marks.map((mark) => localStorage.getItem(mark))).toEqual(['1', '1']);
  forgetPasskeysHere('ada');
  // Only the account's mark is gone; the one for the device stays.
  expect(marks.map((mark) => localStorage.getItem(mark))).toEqual([null, '1']);

  // The authenticator still holds the passkey made above, so excluding its id makes the browser
  // refuse a second one with InvalidStateError.
  options.excludeCredentials = [{ type: 'public-key', id: row.id }];
  expect(isPasskeyDuplicate(await addPasskey({}, 'ada').catch((error) => error))).toBe(true);
  // A `fetch` that rejects stands for a service that can't be reached, which gives status 0.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError()));
  await expect(addPasskey({}, 'ada')).rejects.toMatchObject({ status: 0, code: 'Offline' });
});

test('the phone program’s failures have the names of the browser’s', () => {
  // The first and third rows fit two rules each and so pin the order of the checks. 'nonesuch'
  // pins the match on whole words. An error that isn't a `NativeCallError` comes back as it was.
  const cases = [
    [new NativeCallError('cancelled', 'duplicate'), 'NotAllowedError'],
    [new NativeCallError('failed', 'a duplicate key'), 'InvalidStateError'],
    [new NativeCallError('unavailable', 'none found'), 'NotFoundError'],
    [new NativeCallError('unavailable', 'nonesuch'), 'NotSupportedError'],
    [new NativeCallError('denied'), 'UnknownError'],
    [new TypeError(), 'TypeError'],
  ] as const;
  for (const [error, name] of cases) expect((fromNativeError(error) as Error).name).toBe(name);
});

test('the phone program’s credentials are read within limits', async () => {
  const credential = { id: 'i', rawId: 'r', response: {} };
  const text = (more: object) => JSON.stringify({ ...credential, ...more });
  expect(credentialFromNative(text({}))).toEqual({
    ...credential,
    type: 'public-key',
    clientExtensionResults: {},
  });
  // The length of the text with an empty `more` is taken off the limit, so the filler brings the
  // whole to exactly 65,536 characters. One more space is still valid JSON, but at 65,537 it is
  // refused.
  const long = text({ more: 'x'.repeat(65_536 - text({ more: '' }).length) });
  expect([credentialFromNative(long) !== null, credentialFromNative(`${long} `)]).toEqual([true, null]);
  // In turn: an id that is no text, no response, broken JSON, JSON that holds null, and a value
  // that is no text at all.
  for (const bad of [text({ id: 1 }), text({ response: null }), '{', 'null', null]) {
    expect(credentialFromNative(bad)).toBeNull();
  }
  // The stub answers status and creation alike. Its credential has an empty response, so no public
  // key can be read from it and `create` gives null.
  const shell = shellWebAuthn('app.test', async () => ({ credential: text({}), available: true }));
  expect([await shell.available(), await shell.create('ada', challenge, rpId)]).toEqual([true, null]);
  // A view into the middle of a buffer must encode only its own two bytes.
  expect(bytesToB64u(new Uint8Array([1, 2, 3, 4]).subarray(1, 3))).toBe('AgM');
});
