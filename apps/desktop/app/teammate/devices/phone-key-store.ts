// The phone program keeps its person's key itself, where no page can reach it, and computes with it when it is asked.
import { b64ToBytes } from '#shared/crypto/base64.ts';

export interface PhoneBridge {
  has(capability: string): boolean;
  call(capability: string, args: object): Promise<unknown>;
}

export interface PhoneRegistration {
  deviceId?: string;
  name?: string;
  platform?: string;
  publicKey?: string;
}

export interface PhoneKeyStore {
  get(userId: string): Promise<PhoneRegistration | null>;
  /** A new key; answers its public half. */
  create(userId: string): Promise<PhoneRegistration>;
  save(userId: string, registration: PhoneRegistration): Promise<void>;
  /** The raw secret that the key shares with another one. */
  agree(userId: string, peer: string): Promise<Uint8Array>;
  delete(userId: string): Promise<void>;
}

const CAPABILITIES = ['get', 'create', 'save', 'agree', 'delete'].map((name) => `deviceKey.${name}`);

/** Null where the phone program can't do all of it. */
export function bridgeKeyStore({ has, call }: PhoneBridge): PhoneKeyStore | null {
  if (!CAPABILITIES.every(has)) return null;
  return {
    async get(userId) {
      const answer = (await call('deviceKey.get', { userId })) as { key?: PhoneRegistration } | null;
      return answer?.key ?? null;
    },
    create: async (userId) => (await call('deviceKey.create', { userId })) as PhoneRegistration,
    async save(userId, registration) {
      await call('deviceKey.save', { ...registration, userId });
    },
    async agree(userId, peer) {
      const answer = (await call('deviceKey.agree', { userId, peer })) as { sharedBase64?: string } | null;
      const shared = b64ToBytes(answer?.sharedBase64);
      if (shared?.length !== 32) throw new Error('[teammate-device] the phone has answered no shared key');
      return shared;
    },
    async delete(userId) {
      await call('deviceKey.delete', { userId });
    },
  };
}
