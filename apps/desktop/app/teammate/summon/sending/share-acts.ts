// The system's own ways to hand found files on: through the window that the desktop lends its bridge, or the host's.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { LINK_LIMITS } from '#shared/crypto/link/link-key.ts';
import type { ShareBridge, ShareRoad } from '#shared/shell/summon-bridge.ts';
import { type ShareWay, shareWays } from '#shared/teammate/words/share-ways.ts';
import { isLocalContext } from '../../../core/host/host.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { sayWithout } from '../../companion/status/sent-without.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { LinkedFile } from '../../phone/pick/open-file-link.ts';
import { linkFailureWord } from './send-words.ts';

export interface ShareActs {
  ways: readonly ShareWay[];
  /** The last way didn't work, or the copy didn't take. */
  failed: 'way' | 'copy' | null;
  /** Why there is no link. */
  linkFailed: string | null;
  /** The last way takes no more files than that. */
  tooMany: number | null;
  /** A copy was made a moment ago. */
  isCopied: boolean;
  run(way: ShareWay): Promise<void>;
}

const COPIED_MS = 1800;
const ROAD: Readonly<Partial<Record<ShareWay, ShareRoad>>> = {
  airdrop: 'airdrop',
  messages: 'messages',
  mail: 'mail',
  email: 'mail',
  more: 'more',
};
const log = createLogger('summon');

/** By these the file leaves the computer as it is. */
export function leavesAsIs(way: ShareWay): boolean {
  return way !== 'copy' && way !== 'download';
}

export function useShareActs(
  { mine }: Pick<TeammateHost, 'mine'>,
  share: ShareBridge | undefined,
  rows: readonly FindRow[],
): ShareActs {
  const { ref = '', name = '', sizeBytes = 0 } = rows[0] ?? {};
  const isOne = rows.length === 1;
  const latest = useRef(rows);
  latest.current = rows;
  const [services, setServices] = useState<readonly ShareRoad[]>([]);
  const [failed, setFailed] = useState<ShareActs['failed']>(null);
  const [linkFailed, setLinkFailed] = useState<string | null>(null);
  const [tooMany, setTooMany] = useState<number | null>(null);
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const web = share || !isOne ? undefined : mine?.shareWays;
  useEffect(() => {
    let isCurrent = true;
    void share?.services().then(
      (found) => isCurrent && setServices(found),
      () => {},
    );
    void web?.prepare(ref).catch(() => {});
    return () => {
      isCurrent = false;
      clearTimeout(timer.current);
    };
  }, [share, web, ref]);

  const { t, locale } = useTranslation();
  const run = useCallback(
    async (way: ShareWay): Promise<void> => {
      setFailed(null);
      setLinkFailed(null);
      setTooMany(null);
      const refs = latest.current.map((row) => row.ref);
      if (way === 'link') {
        await openLink(mine, latest.current).catch((error) => {
          log.warn('[send] failed', { road: way, err: errCode(error) });
          setLinkFailed(linkFailureWord(errCode(error)));
        });
        return;
      }
      try {
        if (way === 'copy' && share?.copy) {
          if (!(await share.copy(refs))) throw Object.assign(new Error(), { code: 'NOT_TAKEN' });
          setCopied(true);
          clearTimeout(timer.current);
          timer.current = setTimeout(() => setCopied(false), COPIED_MS);
        } else if (web && (way === 'share' || way === 'download')) {
          const outcome = await web.run(ref, way);
          log.info('[send] share way', { way, outcome });
          if (outcome === 'failed') setFailed('way');
        } else if (share && ROAD[way]) {
          const { ok, tooMany: most, without } = await share.handOff({ via: ROAD[way], refs });
          sayWithout(t, locale, without);
          log.info('[send] hand-off', { via: ROAD[way], files: refs.length, ok });
          if (!ok && most) setTooMany(most);
          else if (!ok) setFailed('way');
        }
      } catch (error) {
        if (way === 'copy') log.warn('[send] copy did not take', { err: errCode(error) });
        else log.warn('[send] failed', { road: way, err: errCode(error) });
        setFailed(way === 'copy' ? 'copy' : 'way');
      }
    },
    [share, web, ref, mine, t, locale],
  );

  const system = web
    ? shareWays(web.surface, web.caps({ name, sizeBytes })).filter(
        (way) => way === 'share' || way === 'download',
      )
    : [...services, ...(share?.copy ? (['copy'] as const) : [])];
  const ways = canLink(mine) ? [...system, 'link' as const] : system;
  return { ways, failed, linkFailed, tooMany, isCopied, run };
}

/** Somebody can get a found file, or there is a way by which it leaves this computer. */
export function useCanSend(
  { mine }: Pick<TeammateHost, 'mine'>,
  share: ShareBridge | undefined,
  hasPeople: boolean,
): boolean {
  const [hasService, setHasService] = useState(false);
  useEffect(() => {
    let isCurrent = true;
    void share?.services().then(
      (found) => isCurrent && setHasService(found.length > 0),
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [share]);
  return Boolean(mine && ((mine.send && hasPeople) || hasService || canLink(mine)));
}

/** There is no link without a service. */
function canLink(mine: TeammateHost['mine']): boolean {
  return Boolean(mine?.candidateFile) && !isLocalContext();
}

/** The sheet for links takes the files from here. */
async function openLink(mine: TeammateHost['mine'], rows: readonly FindRow[]): Promise<void> {
  const refuse = (code: string): Error => Object.assign(new Error(code), { code });
  if (rows.length > LINK_LIMITS.photosMax) throw refuse('TOO_MANY');
  if (rows.some(({ sizeBytes = 0 }) => sizeBytes > LINK_LIMITS.fileBytesMax)) throw refuse('TOO_BIG');
  const files: LinkedFile[] = [];
  for (const { ref } of rows) {
    const found = await mine?.candidateFile?.(ref);
    if (!found) throw refuse('FILE_CHANGED');
    files.push(found);
  }
  const { openFileLink } = await import('../../phone/pick/open-file-link.ts');
  openFileLink(files);
}
