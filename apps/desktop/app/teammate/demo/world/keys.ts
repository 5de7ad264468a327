// The sample people's devices have real keys, so that what they send is sealed and opened as everywhere else. They live as long
// as their world.
import { newBoxKeys } from '#shared/crypto/signatures.ts';
import type { DemoKeys } from './world.ts';

export function newDemoKeys(): DemoKeys {
  const pairs = new Map<string, ReturnType<typeof newBoxKeys>>();
  function keysOf(deviceId: string): ReturnType<typeof newBoxKeys> {
    let pair = pairs.get(deviceId);
    if (!pair) pairs.set(deviceId, (pair = newBoxKeys()));
    return pair;
  }
  return {
    publicKeyOf: (deviceId) => keysOf(deviceId).publicKey,
    secretKeyOf: (deviceId) => keysOf(deviceId).secretKey,
  };
}
