// Which of the found photos a person has opened, and looked at: on this phone it stands a little further up the next time.
// It lies sealed in the phone's own memory, without the words that were searched for.
import { inLearnedOrder, leanOf, type Tally } from '#shared/teammate/learning/learned-order.ts';
import { hasNativeCap, nativeCall } from '../../../core/phone/bridge.ts';
import { session } from '../../../core/session/session.ts';
import type { ShellBridge } from '../../../private-share/kept/shell-stores.ts';
import type { KeptPort } from '../../../private-share/kept/vault.ts';
import type { LearnBridge, LearnLane } from '../../phone/section/use-phone-learn.ts';
import { keptOffered, keptPage } from '../../transfer/previews/kept-page.ts';

const PHONE: ShellBridge = { has: hasNativeCap, call: nativeCall };
/** The part of the memory in which it lies. */
const PART = 'photos';

/** Nothing is learned before somebody is signed in, nor by a program that keeps nothing. */
export const phoneLearn: LearnBridge = {
  offered: () => keptOffered(PHONE) && Boolean(session.get().user),
  async open() {
    const userId = session.get().user?.id;
    const kept = userId ? await keptPage(PHONE, userId) : null;
    if (!kept || !userId) return null;
    await kept.page.boot(userId);
    return photoLane(kept.page.store(PART));
  },
};

type Photos = [id: string, Tally][];

const MOST_PHOTOS = 1000;
/** Whoever closes a photo sooner has seen that it isn't the one. */
const LOOK_MS = 1500;

/** Fails when what was learned before can't be read now. */
export async function photoLane(
  port: Pick<KeptPort, 'load' | 'save'>,
  now: () => number = () => performance.now(),
): Promise<LearnLane> {
  const photos = new Map(cleanPhotos(await port.load()));
  const openedAt = new Map<string, number>();
  let isChanged = false;
  /** Not while the phone lets the person see no photos. */
  let mayLearn = true;

  function count(id: string, said: keyof Tally): void {
    const before = photos.get(id) ?? { yes: 0, no: 0 };
    photos.delete(id);
    photos.set(id, { ...before, [said]: before[said] + 1 });
    isChanged = true;
  }

  async function save(): Promise<void> {
    if (!isChanged) return;
    isChanged = false;
    await port.save([...photos].slice(-MOST_PHOTOS)).catch(() => {
      isChanged = true;
    });
  }

  return {
    async order(_query, hits) {
      // Without a reason they stand in the order of time.
      if (!hits.some(({ why }) => why.length > 0)) return [...hits];
      return inLearnedOrder(hits, ({ id }) => leanOf([photos.get(id) ?? { yes: 0, no: 0 }]));
    },
    tapped: (id) => void openedAt.set(id, now()),
    viewerClosed(id, result) {
      const opened = openedAt.get(id);
      openedAt.delete(id);
      if (opened === undefined || !mayLearn || Object(result).ok === false) return;
      count(id, now() - opened < LOOK_MS ? 'no' : 'yes');
      void save();
    },
    access(access) {
      mayLearn = access === 'authorized' || access === 'limited';
    },
    end: () => void save(),
  };
}

function cleanPhotos(kept: unknown): Photos {
  const isCount = (value: unknown): boolean => Number.isSafeInteger(value) && Number(value) >= 0;
  return (Array.isArray(kept) ? kept : []).filter((entry): entry is Photos[0] => {
    const [id, tally] = Array.isArray(entry) ? entry : [];
    const { yes, no } = Object(tally) as Partial<Tally>;
    return typeof id === 'string' && isCount(yes) && isCount(no);
  });
}
