// A person's devices, as their own signed log lists them.

/** The newest entry that a device has verified. */
export interface TrustHead {
  seq: number;
  hash: string;
}

/** A passkey with which the person confirms what is delicate. */
export interface UnlockKey {
  alg: 'webauthn';
  /** Base64 of a SubjectPublicKeyInfo. */
  pk: string;
  credId: string;
  rpId: string;
}

export type DeviceKind = 'agent' | 'client';

/** What the person has said a device is, when they added it. */
export type ConfirmedKind = 'computer' | 'phone' | 'browser';

export interface DeviceKeys {
  deviceId: string;
  /** "agent" is a computer, "client" a browser or a phone. */
  kind: DeviceKind;
  platform: string;
  signPk: string;
  boxPk: string;
  uvKey?: UnlockKey;
}

/** What a device holds to recognise its person's log. */
export interface ChainPin {
  userId: string;
  rootId: string;
  rootSignPk: string;
  epoch: number;
}

export interface TrustIssuer {
  issuer: string;
  issuerSignPk: string;
}

interface TrustBase {
  v: 1;
  userId: string;
  at: string;
  epoch: number;
  rootId: string;
}

export type TrustBody =
  | (TrustBase & DeviceKeys & { type: 'root' })
  | (TrustBase & DeviceKeys & { type: 'reset'; fromDeviceName?: string })
  | (TrustBase & DeviceKeys & TrustIssuer & { type: 'device'; confirmedAs?: ConfirmedKind })
  | (TrustBase & TrustIssuer & { type: 'revoke'; deviceId: string; cascade: boolean; keep: string[] })
  | (TrustBase & TrustIssuer & { type: 'reset-rejected'; resetHash: string })
  | (TrustBase & TrustIssuer & { type: 'rekey'; deviceId: string; boxPk: string });

/** Starts a log, or starts it over. */
export type GenesisBody = Extract<TrustBody, { type: 'root' | 'reset' }>;

export interface TrustEntry {
  seq: number;
  /** The hash of the entry before; empty for the first. */
  prev: string;
  sig: string;
  body: TrustBody;
}
