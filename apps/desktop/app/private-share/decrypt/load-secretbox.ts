// The cipher of the decryption worker, loaded when a stream is expected.
import { type Secretbox, scratchSecretbox } from '#shared/crypto/scratch-secretbox.ts';

let loading: Promise<Secretbox> | undefined;

/** One load for everybody; one that fails is forgotten, so that the next call tries again. */
export function loadLibsodiumSecretbox(): Promise<Secretbox> {
  loading ??= load().catch((error) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

export function libsodiumSecretbox(sodium: { ready: Promise<void> }): Secretbox {
  return scratchSecretbox('libsodium-wasm', sodium, sodium.ready);
}

/** There is one implementation, whatever it is asked for by. */
export function defaultSecretbox(_implementation?: string): Promise<Secretbox> {
  return loadLibsodiumSecretbox();
}

async function load(): Promise<Secretbox> {
  const loaded = await import('libsodium-wrappers-sumo');
  const sodium = loaded.default ?? loaded;
  await sodium.ready;
  return libsodiumSecretbox(sodium);
}
