// A person's own computer for tests, without its windows: a workspace in a folder, keys, and private sharing over a service.
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { verifySignature } from '#shared/crypto/signatures.ts';
import { LocalComments } from '../../desktop/main/comments/local-comments.ts';
import { LocalDatasets } from '../../desktop/main/data/local-datasets.ts';
import { createCommentKeys } from '../../desktop/main/private-share/keys/comment-keys.ts';
import { AccountKeyStore } from '../../desktop/main/private-share/keys/key-store.ts';
import { PinStore } from '../../desktop/main/private-share/keys/pin-store.ts';
import { serviceClient } from '../../desktop/main/private-share/service-client.ts';
import { ShareService } from '../../desktop/main/private-share/share-service.ts';
import { signText } from '../../desktop/main/private-share/sign-text.ts';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';

export async function testComputer(
  { origin, folder }: { origin: string; folder: string },
  id: string,
  name: string,
  place = id,
) {
  const root = join(folder, place);
  const write = (rel: string, text: string | Uint8Array) => {
    mkdirSync(dirname(join(root, rel)), { recursive: true });
    writeFileSync(join(root, rel), text);
  };
  write('.keep', '');
  const moveToTrash = async (path: string) => rmSync(path, { recursive: true });
  const store = new LocalStore(root, { moveToTrash, isOpenToOthers: true });
  const commentKeys = createCommentKeys();
  const comments = new LocalComments({
    store,
    viewer: () => ({ id, name }),
    signer: commentKeys.signer,
    verify: commentKeys.verify,
  });
  const plain = {
    available: async () => true,
    seal: async (text: string) => Buffer.from(text),
    open: async (sealed: Uint8Array) => Buffer.from(sealed).toString(),
  };
  const keysFolder = join(folder, `${place}-keys`);
  const keys = (await new AccountKeyStore(keysFolder, plain).warm(id))!;
  const pins = new PinStore(join(keysFolder, 'pins.json'));
  const signedIn = await fetch(`${origin}/sign-in/${id}`, { redirect: 'manual' });
  const credential = /lx_sid=([^;]+)/.exec(signedIn.headers.getSetCookie().join())?.[1] ?? '';
  const refreshKeys = async () =>
    commentKeys.use({
      userId: id,
      signPublicKey: keys.signPublicKey,
      sign: signText(keys.signSecretKey),
      verify: verifySignature,
      pinnedSignKeys: await pins.signKeys(),
    });
  await refreshKeys();
  /** How far its clock is ahead. */
  const clock = { aheadMs: 0 };
  const sharing = new ShareService({
    now: () => Date.now() + clock.aheadMs,
    api: serviceClient({ origin: origin, credential: () => credential, usageHeaders: () => ({}) }),
    me: () => ({ id, name, email: `${id}@lumivex.test` }),
    keys: () => keys,
    pins: () => pins,
    store,
    comments,
    datasets: new LocalDatasets(store),
    deviceName: place,
    platform: 'linux',
    deviceFile: join(keysFolder, 'device.json'),
    pinsChanged: () => void refreshKeys(),
  });
  return {
    root,
    store,
    write,
    comments,
    sharing,
    credential,
    keys,
    clock,
    refreshKeys,
    read: (rel: string) => readFileSync(join(root, rel), 'utf8'),
  };
}
