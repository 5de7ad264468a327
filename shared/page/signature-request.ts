// What a person sends to sign a line of a document: which block, the name printed on it, how the mark was made, and the
// digests of the mark and of the document as it was then. A signed block is later checked against them.

import { ELEMENT_ID_PATTERN } from './element-id.ts';

export interface SignatureRequest {
  blockId: string;
  printedName: string;
  title: string | null;
  method: 'draw' | 'type';
  /** SHA-256 of the mark: of its picture's source, or of the JSON text of its drawing's path data. */
  imageSha256: string;
  /** SHA-256 of the document as it was signed. */
  documentSha256: string;
  consentVersion: string;
}

/** What is kept of a signing. */
export interface SignatureRecord extends SignatureRequest {
  id: string;
  /** An ISO time. */
  signedAt: string;
  /** Who was signed in. */
  signer: string;
}

export interface SignatureRoutes {
  'POST /signatures': { body: SignatureRequest & { pagePath: string; consent: true }; answer: SignatureRecord };
}

export type SignatureAnswer = { ok: true; value: SignatureRequest } | { ok: false; error: string };

export const NAME_MAX = 120;
export const TITLE_MAX = 120;
/** The version of the text that the signer agrees to. */
export const SIGNATURE_CONSENT_VERSION = '1';

/** A signature block is known by its element id. */
export const BLOCK_ID_RE = ELEMENT_ID_PATTERN;
export const SHA256_RE = /^[0-9a-f]{64}$/;
/** Control characters, line separators, and what turns the direction of writing: they would show another name. */
export const FORBIDDEN_CHARS_RE = /[\p{Cc}\u2028\u2029\u202a-\u202e\u2066-\u2069]/u;

/** Names the first rule that the body breaks. Never throws. */
export function parseSignatureBody(body: unknown): SignatureAnswer {
  if (typeof body !== 'object' || body === null || Array.isArray(body)) return refuse('body must be an object');
  const { blockId, method, imageSha256, documentSha256, consent, consentVersion, ...named } = body as Fields;
  const printedName = cleanText(named.printedName, NAME_MAX, true);
  const title = cleanText(named.title, TITLE_MAX, false);
  if (!matches(blockId, BLOCK_ID_RE)) return refuse('invalid blockId');
  if (!printedName.ok || printedName.text === null) return refuse('invalid printedName');
  if (!title.ok) return refuse('invalid title');
  if (method !== 'draw' && method !== 'type') return refuse('invalid method');
  if (!matches(imageSha256, SHA256_RE)) return refuse('invalid imageSha256');
  if (!matches(documentSha256, SHA256_RE)) return refuse('invalid documentSha256');
  if (consent !== true) return refuse('consent required');
  if (consentVersion !== SIGNATURE_CONSENT_VERSION) return refuse('invalid consentVersion');
  return {
    ok: true,
    value: {
      blockId,
      printedName: printedName.text,
      title: title.text,
      method,
      imageSha256,
      documentSha256,
      consentVersion,
    },
  };
}

/** A line of text without its outer spaces, or null for none. What is too long is refused, never cut. */
export function cleanText(
  value: unknown,
  max: number,
  isRequired: boolean,
): { ok: true; text: string | null } | { ok: false } {
  const none = isRequired ? ({ ok: false } as const) : ({ ok: true, text: null } as const);
  if (value === undefined || value === null) return none;
  if (typeof value !== 'string' || FORBIDDEN_CHARS_RE.test(value)) return { ok: false };
  const text = value.trim();
  if (text === '') return none;
  return text.length > max ? { ok: false } : { ok: true, text };
}

type Fields = Record<string, unknown>;

function refuse(error: string): SignatureAnswer {
  return { ok: false, error };
}

function matches(value: unknown, form: RegExp): value is string {
  return typeof value === 'string' && form.test(value);
}
