// The relying party's side of passkeys: it asks for one, and checks what comes before it keeps its public key.
import { randomBytes } from 'node:crypto';
import { bytesToB64, fromBase64Url, toBase64Url } from '#shared/crypto/base64.ts';
import { credentialIn, isClientDataFor } from '#shared/crypto/web-authn.ts';
import type { PasskeyRoutes } from '#shared/service/passkeys.ts';
import { CLOUD_APP_HOST, SERVICE_APP_HOST, SERVICE_PHONE_HOST } from '#shared/shell/local-hosts.ts';
import { accountOf } from '../accounts/people.ts';
import { type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { TeammateWorld } from './teammate-area.ts';

interface KeptPasskey {
  id: string;
  userId: string;
  /** A SubjectPublicKeyInfo in base64. */
  publicKey: string;
  /**
   * How the authenticator can be reached, as the browser told it; sent back in excludeCredentials.
   */
  transports: string[];
  createdAt: string;
}

/**
 * The COSE number of ES256, the one algorithm offered when a passkey is asked for.
 */
const ES256 = -7;
/**
 * Used twice: as the timeout told to the browser and as the time after which the service refuses
 * the challenge.
 */
const CHALLENGE_MS = 10 * 60_000;

export function passkeyRoutes({ store, sessions, people }: TeammateWorld): RoutesFor<PasskeyRoutes> {
  const passkeys = store.list<KeptPasskey[]>('passkeys', []);
  /** By the person; good once. */
  const asked = new Map<string, { challenge: Uint8Array; until: number }>();

  // When an account is claimed, the passkeys kept for it until then are removed, so none of them
  // outlives the claim.
  people.onClaimed(({ id }) => {
    const left = passkeys.value.filter(({ userId }) => userId !== id);
    if (left.length === passkeys.value.length) return;
    // Empties and refills the same array in place; keep then stores it.
    passkeys.value.splice(0, Infinity, ...left);
    passkeys.keep();
  });

  return {
    'POST /passkeys/register/options': signedIn(async ({ person, request, json }) => {
      // Only this step asks for a recent sign-in. Registering itself is bound to it through the
      // challenge, which is handed out nowhere else.
      if (!sessions.isFresh(request.headers)) {
        return refusal(403, 'Sign in again to add a passkey', 'RecentSignInRequired');
      }
      const challenge = randomBytes(32);
      asked.set(person.id, { challenge, until: Date.now() + CHALLENGE_MS });
      const { email, displayName } = accountOf(person);
      // Goes into excludeCredentials, so an authenticator that already holds one of these doesn't
      // make a second for the same account.
      const known = passkeys.value.filter(({ userId }) => userId === person.id);
      return {
        rp: { name: 'Lumivex' },
        user: { id: toBase64Url(new TextEncoder().encode(person.id)), name: email ?? displayName, displayName },
        challenge: toBase64Url(challenge),
        pubKeyCredParams: [{ type: 'public-key', alg: ES256 }],
        timeout: CHALLENGE_MS,
        excludeCredentials: known.map(({ id, transports }) => ({ type: 'public-key', id, transports })),
        authenticatorSelection: {
          ...((await json()).on === 'device' && { authenticatorAttachment: 'platform' }),
          residentKey: 'preferred',
          userVerification: 'required',
        },
        attestation: 'none',
      };
    }),

    'POST /passkeys/register': signedIn(async ({ person, json }) => {
      // Wrapping in Object, here and on the next line, turns missing parts into undefined fields,
      // so a malformed body ends in the refusal below and not in an exception.
      const given = Object((await json()).response);
      const { clientDataJSON, attestationObject, transports } = Object(given.response);
      const challenge = asked.get(person.id);
      // Removed before anything is checked, so a failed attempt uses the challenge up as well. No
      // await stands between reading and deleting, so two requests can't both get it.
      asked.delete(person.id);
      const said = fromBase64Url(clientDataJSON);
      // Bytes that can't be decoded count as empty. If no credential comes out, made is nullish
      // and the check below refuses it.
      const made = credentialIn(fromBase64Url(attestationObject) ?? new Uint8Array());
      // The client names its own origin, but only one of the app's three hosts is accepted. The
      // client data and the credential both have to match that host.
      const rpId = said && hostIn(said);
      const isAnswer =
        challenge &&
        challenge.until > Date.now() &&
        rpId &&
        isClientDataFor(said, { type: 'webauthn.create', challenge: challenge.challenge, rpId });
      // isAnswer is tested first, so isFor is only reached with a real host.
      if (!isAnswer || !made?.isFor(rpId))
        return refusal(400, 'This passkey is not the one asked for', 'BadPasskey');
      const id = toBase64Url(made.id);
      // Looks through the passkeys of all people, since an id may belong to one account only.
      if (passkeys.value.some((one) => one.id === id))
        return refusal(409, 'This passkey is known', 'PasskeyTaken');
      const createdAt = new Date().toISOString();
      // Comes from the client, so anything that isn't a text is dropped and at most eight entries
      // are kept.
      const ways = Array.isArray(transports)
        ? transports.filter((way) => typeof way === 'string').slice(0, 8)
        : [];
      const publicKey = bytesToB64(made.spki);
      // New ones go to the end; the list route reverses this order to show the newest first.
      passkeys.value.push({ id, userId: person.id, publicKey, transports: ways, createdAt });
      passkeys.keep();
      return { id, createdAt };
    }),

    'GET /teammate/passkeys': signedIn(({ person }) => ({
      passkeys: passkeys.value
        .filter(({ userId }) => userId === person.id)
        .map(({ id, createdAt }) => ({ id, createdAt }))
        .reverse(),
    })),
    'DELETE /teammate/passkeys/:passkey': signedIn(({ person, param }) => {
      // Id and owner both have to match, so another person's passkey gives the same 404 as an
      // unknown one.
      const at = passkeys.value.findIndex(({ id, userId }) => id === param('passkey') && userId === person.id);
      if (at < 0) return refusal(404, 'No such passkey');
      passkeys.value.splice(at, 1);
      passkeys.keep();
      return { success: true as const };
    }),
  };
}

/** The app's own host from which the passkey was made; null for any other. */
function hostIn(clientData: Uint8Array): string | null {
  // Broken JSON, a missing origin and an origin that is no URL all throw here, and each of them
  // ends as null.
  try {
    // Only the host name is compared; scheme and port play no part in this function.
    const { hostname } = new URL(JSON.parse(new TextDecoder().decode(clientData)).origin);
    return [CLOUD_APP_HOST, SERVICE_APP_HOST, SERVICE_PHONE_HOST].includes(hostname) ? hostname : null;
  } catch {
    return null;
  }
}
