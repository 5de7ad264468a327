// What the programmes' applications have in common: how a signature is read, and what may become of an application.
import { typeByFirstBytes } from '#shared/files/first-bytes.ts';
import {
  type ApplicationAction,
  type ApplicationStatus,
  type Filed,
  SIGNATURE_MAX_BYTES,
  type Signed,
} from '#shared/service/partners/applications.ts';
import { refusal } from '../serving/refusal.ts';
import { wholeText } from '../serving/whole-text.ts';

/** The signature under an application, or why it doesn't count. */
export function readSigned(given: Partial<Record<keyof Signed, unknown>>): Signed | Response {
  if (given.agreedToTerms !== true || given.declarationAgreed !== true)
    return refusal(400, 'Accept the terms and confirm the declaration first.');
  const signatureName = wholeText(given.signatureName, 200);
  if (!signatureName) return refusal(400, 'Type your full name as your signature.');
  const signed = { agreedToTerms: true, declarationAgreed: true, signatureName };
  if (given.signatureImage === undefined) return signed;
  const signatureImage = String(given.signatureImage);
  return isSignatureImage(signatureImage)
    ? { ...signed, signatureImage }
    : refusal(400, 'The picture of the signature can’t be used.');
}

/** Staff decide about what they have seen. `seen` is when that was sent; whoever doesn't say it means the one that is there. */
export function sentAnew({ createdAt }: Pick<Filed, 'createdAt'>, seen: unknown): Response | null {
  return seen === undefined || seen === createdAt
    ? null
    : refusal(409, 'This application was sent anew meanwhile: look at it once more.');
}

/** An application after staff's decision. One that is over stays as it is. */
export function decided(
  status: ApplicationStatus,
  action: string,
  reason: string,
): Pick<Filed, 'status' | 'reason'> | Response {
  if (!Object.hasOwn(OUTCOMES, action)) return refusal(404, 'Not Found');
  if (status !== 'PENDING' && status !== 'CHANGES_REQUESTED')
    return refusal(409, 'This application has been decided already.');
  if (action === 'request-changes' && !reason) return refusal(400, 'Say what needs to change.');
  return { status: OUTCOMES[action as ApplicationAction], reason: reason || null };
}

const OUTCOMES: Readonly<Record<ApplicationAction, ApplicationStatus>> = {
  approve: 'APPROVED',
  decline: 'DECLINED',
  'request-changes': 'CHANGES_REQUESTED',
};

function isSignatureImage(address: string): boolean {
  const [, base64] = /^data:image\/png;base64,([\w+/=]+)$/.exec(address) ?? [];
  if (!base64 || address.length > SIGNATURE_MAX_BYTES) return false;
  return typeByFirstBytes(Buffer.from(base64, 'base64')) === 'image/png';
}
