// Passkeys of an account, in the JSON forms that the web's own standard gives to options and credentials.

export interface PasskeyRoutes {
  /** `on` says where the passkey is to be made. */
  'POST /passkeys/register/options': { body: { on: string }; answer: PasskeyOptions };
  'POST /passkeys/register': { body: { response: CredentialJSON }; answer: PasskeyRow };
  /** The newest first. */
  'GET /teammate/passkeys': { answer: { passkeys: PasskeyRow[] } };
  'DELETE /teammate/passkeys/:passkey': { answer: { success: true } };
}

export interface PasskeyOptions {
  /** Absent where the page's own host stands for it. */
  rp: { id?: string; name: string };
  user: { id: string; name: string; displayName: string };
  challenge: string;
  pubKeyCredParams: { type: 'public-key'; alg: number }[];
  timeout?: number;
  excludeCredentials?: { type: 'public-key'; id: string; transports?: string[] }[];
  authenticatorSelection?: {
    authenticatorAttachment?: 'platform' | 'cross-platform';
    residentKey?: 'required' | 'preferred' | 'discouraged';
    userVerification?: 'required' | 'preferred' | 'discouraged';
  };
  attestation?: 'none';
}

/** Bytes are base64url; an assertion has a signature in place of the attestation. */
export interface CredentialJSON {
  id: string;
  rawId: string;
  type: string;
  authenticatorAttachment?: string;
  clientExtensionResults: object;
  response: {
    clientDataJSON: string;
    attestationObject?: string;
    transports?: string[];
    authenticatorData?: string;
    signature?: string;
    userHandle?: string;
  };
}

export interface PasskeyRow {
  id: string;
  createdAt: string;
}
