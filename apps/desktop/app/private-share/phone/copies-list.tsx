// The list of the private copies on this phone, and the one that is open. While it is shown, the phone fetches what is sent to
// it.

import { ChevronRight, FileLock, Monitor } from 'lucide-react';
import { type ReactNode, useEffect, useReducer, useRef, useState } from 'react';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { shellPlatform } from '../../core/phone/share-and-touch.ts';
import type { CurrentUser } from '../../core/session/session.ts';
import { relTimeShort } from '../../core/words/dates.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { PhoneShareClient } from './client.ts';
import { type ListedCopy, listCopies } from './copies.ts';
import { Coming, ListScreen } from './list-screen.tsx';
import { canHoldKeys } from './phone-keys.ts';
import { type Received, receiveCopies } from './receiving.ts';
import { CopyViewer } from './viewer.tsx';

/**
 * Shows the copies kept on the device and swaps the list for a viewer when one is chosen. A hook
 * lists what is stored, then fetches, lists again and sets a timer for the next look, for as long
 * as the component is mounted, also behind the viewer. Its results decide which notes appear: no
 * keys, offline, failed, waiting or gone. Coming back from the viewer starts a new round at once.
 */
export interface CopiesProps {
  user: CurrentUser;
  wanted?: string | null;
  onClose(): void;
}

export function Copies({ user, wanted, onClose }: CopiesProps): ReactNode {
  const { t } = useTranslation();
  // Made once per mount, so its keys and registration are shared by all looks. A changed user
  // doesn't reach it; the host gives each user a key of their own and so mounts anew.
  const [client] = useState(() => new PhoneShareClient(thisPhone(), personOf(user)));
  const { canKeep, copies, received, isOffline, lookAgain } = useCopies(client);
  const [shown, setShown] = useState<string | null>(null);
  // A ref, not state: the wanted copy opens by itself once. Without it, going back would be undone
  // as soon as the list changes.
  const isAwaited = useRef(Boolean(wanted));
  // Undefined until the first listing, which the effect treats like "not here yet". It runs again
  // when the copy arrives.
  const isHere = copies?.some(({ shareId }) => shareId === wanted);
  useEffect(() => {
    if (!isAwaited.current || !wanted || !isHere) return;
    isAwaited.current = false;
    setShown(wanted);
  }, [wanted, isHere]);
  if (shown) {
    const back = () => {
      setShown(null);
      // The stored copies may have changed in the viewer, which takes off the "new" mark, for
      // example.
      lookAgain();
    };
    return <CopyViewer client={client} shareId={shown} isReceived={received !== null} onBack={back} />;
  }

  const waiting = received?.waiting ?? [];
  // Can only be said after a finished fetch. A wanted copy that still waits for its key isn't
  // gone.
  const isGone = wanted && received && !isHere && !waiting.some(({ shareId }) => shareId === wanted);
  // Waiting copies are grouped by sender, the person's own under null. Three from one sender and
  // two own ones give two lines, the first with a count of 3.
  return (
    <ListScreen onClose={onClose}>
      {canKeep === false && (
        <EmptyNote className="pc-empty" icon={<Monitor size={28} />} title={t('phoneCopies.noKeys')}>
          {t('phoneCopies.noKeysHint')}
        </EmptyNote>
      )}
      {isOffline && <p className="pc-told">{t('phoneCopies.offline')}</p>}
      {received?.hasFailed && <p className="pc-told">{t('phoneCopies.notFetched')}</p>}
      {isGone && !received.hasFailed && <p className="pc-told">{t('phoneCopies.gone')}</p>}
      {[...Map.groupBy(waiting, ({ from, isOwn }) => (isOwn ? null : from))].map(
        ([name, { length: count }]) => (
          <p key={name} className="pc-waits" role="status">
            <span className="ds-spinner" aria-hidden="true" />
            {name === null
              ? t('phoneCopies.waitsForOwn')
              : t(count > 1 ? 'phoneCopies.waitsSeveral' : 'phoneCopies.waits', { name, count })}
          </p>
        ),
      )}
      {canKeep !== false && !copies && <Coming />}
      {copies?.map((copy) => (
        <Row key={copy.shareId} copy={copy} me={user.id} onOpen={() => setShown(copy.shareId)} />
      ))}
      {copies?.length === 0 && waiting.length === 0 && (received || isOffline) && (
        <EmptyNote className="pc-empty" icon={<FileLock size={28} />} title={t('phoneCopies.empty')}>
          {t('phoneCopies.emptyHint')}
        </EmptyNote>
      )}
    </ListScreen>
  );
}

function Row({ copy, me, onOpen }: { copy: ListedCopy; me: string; onOpen(): void }): ReactNode {
  const { t, locale } = useTranslation();
  const { owner, title, fresh, versionAt, returnedBy } = copy;
  // Compared by id, as two people may share a name. The person's own copies never carry the "new"
  // mark either.
  const from = owner.userId === me ? t('phoneCopies.own') : owner.name;
  return (
    <button type="button" className="pc-row" onClick={onOpen}>
      <UserAvatar name={owner.name} size={36} decorative />
      <span>
        <strong dir="auto">{title}</strong>
        <small>
          <bdi>{from}</bdi> · {relTimeShort(Date.parse(versionAt), locale)}
        </small>
        {returnedBy && <small>{t('phoneCopies.returned', { name: returnedBy })}</small>}
      </span>
      {fresh && owner.userId !== me && <span className="pc-new">{t('phoneCopies.new')}</span>}
      <ChevronRight size={18} className="pc-ahead" aria-hidden="true" />
    </button>
  );
}

/**
 * Counted from the end of one look to the start of the next, so a slow fetch only stretches the
 * interval.
 */
const LOOK_AGAIN_MS = 30_000;
/** Somebody looks at the screen until a computer has sealed the key. */
const WAITING_MS = 2500;

function useCopies(client: PhoneShareClient) {
  // Null until the check has answered. The list shows its loading state meanwhile and the note
  // about keys only on false.
  const [canKeep, setCanKeep] = useState<boolean | null>(null);
  const [copies, setCopies] = useState<ListedCopy[] | null>(null);
  const [received, setReceived] = useState<Received | null>(null);
  const [isOffline, setOffline] = useState(false);
  // Raising the number restarts the effect: the old timer is cleared and a look starts without
  // waiting for it.
  const [round, lookAgain] = useReducer((count: number) => count + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new round looks at once.
  useEffect(() => {
    // Belongs to this one run of the effect. Work still under way when the run ends sees false and
    // neither sets state nor plans a timer.
    let isHere = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const list = async (): Promise<void> => {
      const listed = await listCopies(client.me.id, await client.keys());
      if (isHere) setCopies(listed);
    };
    const look = async (): Promise<void> => {
      let pause = LOOK_AGAIN_MS;
      try {
        // Fetching comes before listing, so that what has just arrived is in the list of the same
        // look.
        const now = await receiveCopies(client);
        await list();
        if (!isHere) return;
        setOffline(false);
        setReceived(now);
        // With one copy waiting the next look comes after 2.5 seconds, with none after 30. A look
        // that throws keeps the long pause.
        if (now.waiting.length || now.hasFailed) pause = WAITING_MS;
      } catch {
        // Copies and received keep their last values, so the list stays usable under the offline
        // note.
        if (isHere) setOffline(true);
      }
      if (isHere) timer = setTimeout(look, pause);
    };
    void canHoldKeys().then(async (can) => {
      if (!isHere) return;
      setCanKeep(can);
      if (!can) return;
      // Shows what is stored before the network is asked. If this fails, the look still runs and
      // lists again.
      await list().catch(() => {});
      await look();
    });
    // A running fetch isn't stopped; only its outcome is ignored.
    return () => {
      isHere = false;
      clearTimeout(timer);
    };
  }, [client, round]);
  return { canKeep, copies, received, isOffline, lookAgain };
}

function personOf({ id, displayName, email }: CurrentUser) {
  // An empty display name counts as missing, hence || and not ??. With no email either, the name
  // is an empty string.
  return { id, name: displayName || email || '', email };
}

function thisPhone() {
  // The first match in the user agent counts: one with "iPhone" in it gives "iPhone", one with
  // none of the three gives "Browser".
  const deviceName = /iPhone|iPad|Android/.exec(navigator.userAgent)?.[0] ?? 'Browser';
  return { deviceName, platform: shellPlatform() ?? 'web' };
}
