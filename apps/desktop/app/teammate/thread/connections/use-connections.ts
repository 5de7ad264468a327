// The connections of the person who is signed in. The service keeps who is connected with whom; whose key a link vouches for
// is said by this device alone.
import { useEffect, useMemo } from 'react';
import { connectLinkHash } from '#shared/asks/askable/connect-link.ts';
import { isLocalContext } from '../../../core/host/host.ts';
import { ask } from '../../../core/service/ask.ts';
import { linkForOthers } from '../../../core/service/link-for-others.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { subscribeTeammateEvent, TEAMMATE_TEAM_EVENTS } from '../../settings/teams/team-events.ts';
import { type ConnectionsClient, NO_CONNECTIONS } from './connections-client.ts';

/**
 * In milliseconds: the list is read again after one minute for as long as at least one connection
 * is pending. With none pending `againMs` is null.
 */
const LOOK_MS = 60_000;

/**
 * Gives `NO_CONNECTIONS` until there is an answer, so a caller can use the result at once and tell
 * by `available` whether its actions work. In a local context the key passed to `useAnswer` is
 * null.
 */
export function useConnections(host: TeammateHost): ConnectionsClient {
  const isThere = !isLocalContext();
  const read = useAnswer(
    'teammate-conn',
    isThere ? 'connections' : null,
    (signal) => ask('GET /teammate/connections', {}, { signal, silent: true }),
    '',
    {
      // Nobody tells when a client has accepted.
      againMs: ({ connections }) => (connections.some(({ status }) => status === 'PENDING') ? LOOK_MS : null),
    },
  );
  // Taken apart so that the effect and the memo depend on these two and not on the whole `read`
  // object.
  const { answer, again } = read;
  useEffect(() => {
    // Somebody has accepted, or ended it, elsewhere; or the person isn't in the firm any more.
    const stops = [
      host.subscribe(({ type }) => type === 'resync' && void again()),
      subscribeTeammateEvent(TEAMMATE_TEAM_EVENTS.changed, () => void again()),
    ];
    // Both subscriptions end when the host or `again` changes, or on unmount; otherwise each run
    // of the effect would add another pair that reads the list.
    return () => {
      for (const stop of stops) stop();
    };
  }, [host, again]);
  // Keeps the same client object between renders while its inputs stay the same, so it can stand
  // in dependency lists. Connections of any status other than PENDING or ACTIVE are dropped here.
  return useMemo(() => {
    if (!answer) return NO_CONNECTIONS;
    const list = answer.connections.filter(({ status }) => status === 'PENDING' || status === 'ACTIVE');
    return { available: true, list, ...connectionActions(host, again) };
  }, [answer, host, again]);
}

/**
 * Loaded when a link is first made or accepted, not with the thread. Later calls get the module
 * that is already loaded.
 */
const loadFingerprints = () => import('#shared/teammate/devices/key-fingerprint.ts');

/** `changed` reads the list anew. */
function connectionActions(
  host: TeammateHost,
  changed: () => Promise<void>,
): Omit<ConnectionsClient, 'available' | 'list'> {
  /** With the fingerprint of this device's key: were it the service's to say, it would prove nothing. */
  async function linkOf(token: string, { publicKey }: { publicKey: string }): Promise<string> {
    const { keyFingerprint } = await loadFingerprints();
    const fingerprint = keyFingerprint(publicKey);
    return linkForOthers(`/teammate${connectLinkHash({ token, fingerprint })}`);
  }

  // `ensureDevice` comes first, as its id is what the device is looked up by. If the list doesn't
  // have it this throws, since without the public key no fingerprint can be made.
  async function thisDevice(): Promise<{ id: string; publicKey: string }> {
    const { id } = await host.ensureDevice();
    const device = (await host.myDevices()).find((one) => one.id === id);
    if (!device) throw new Error('[teammate-conn] this device is unknown');
    return device;
  }

  return {
    async invite(invite) {
      // Before the request, so that a device that can't be found fails the call while no
      // invitation has been made yet.
      const device = await thisDevice();
      const body = { ...invite, deviceId: device.id };
      const { connection, token } = await ask('POST /teammate/connections', {}, { body });
      // Not awaited: the link is handed over without waiting for the list to be read.
      void changed();
      return { id: connection.id, link: await linkOf(token, device) };
    },
    async renewLink(connection) {
      const device = await thisDevice();
      const body = { deviceId: device.id };
      const { token } = await ask('POST /teammate/connections/:connection/link', { connection }, { body });
      return { link: await linkOf(token, device) };
    },
    async revoke(connection) {
      await ask('DELETE /teammate/connections/:connection', { connection });
      // Awaited, unlike after `invite`: whoever waits for `revoke` goes on only when the reading
      // has finished.
      await changed();
    },
    preview: (token) => ask('GET /teammate/connections/connect/:token', { token }),
    async accept(token, inviter, fingerprint) {
      const { userId, deviceId, publicKey } = inviter;
      const { fingerprintMatches } = await loadFingerprints();
      // Checked before anything is sealed or sent. The fingerprint came with the link and the key
      // came from the service, so a key that was swapped on the way stops here and the invitation
      // stays unaccepted.
      if (!fingerprintMatches(fingerprint, publicKey)) throw new Error('[teammate-conn] another key');
      // Not every host has `sealPinTo`. Without it `pin` is undefined, and the body goes out empty
      // instead of holding an undefined field.
      const pin = await host.sealPinTo?.({ userId, deviceId, publicKey }, new Set());
      const body = pin ? { pin } : {};
      const { connection } = await ask('POST /teammate/connections/connect/:token', { token }, { body });
      void changed();
      return { firm: connection.firm.name };
    },
  };
}
