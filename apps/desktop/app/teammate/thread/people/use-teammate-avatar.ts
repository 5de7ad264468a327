// The picture that a person's avatar shows. Without one, the initials stand there.
import { type SyntheticEvent, useEffect, useState } from 'react';
import { createStore, useStore } from '../../../core/store.ts';
import {
  avatarFailures,
  isAvatarSuppressed,
  markAvatarFailed,
  markAvatarLoaded,
} from '../../../core/workspace/avatar-failures.ts';
import { askTeammateAvatar, avatarSrcNow, MAX_ANSWERS } from './avatar-source.ts';
import { imageIsLetterPlaceholder } from './letter-placeholder.ts';

export interface TeammateAvatar {
  src: string | null;
  /** For the picture's own events, or those of a box around it. */
  onError(): void;
  onLoad(event: SyntheticEvent): void;
}

/** Pictures that only show a letter. */
const placeholders = createStore<ReadonlySet<string>>(new Set());

/** Both are null where a sign or a team is shown in place of a person. */
export function useTeammateAvatar(userId: string | null, avatarUrl: string | null): TeammateAvatar {
  useStore(avatarFailures);
  const letters = useStore(placeholders);
  const [answer, setAnswer] = useState<{ userId: string; avatarUrl: string; src: string | null } | null>(null);
  const known = avatarSrcNow(userId, avatarUrl, location.origin);
  const isToBeAsked = known === undefined;
  useEffect(() => {
    if (!isToBeAsked || !userId || !avatarUrl) return;
    let isShown = true;
    void askTeammateAvatar(userId, avatarUrl).then((src) => {
      if (isShown) setAnswer({ userId, avatarUrl, src });
    });
    return () => {
      isShown = false;
    };
  }, [isToBeAsked, userId, avatarUrl]);

  const isForThem = answer?.userId === userId && answer?.avatarUrl === avatarUrl;
  const found = known === undefined ? (isForThem ? answer!.src : null) : known;
  const src = found && !isAvatarSuppressed(found) && !letters.has(found) ? found : null;
  return {
    src,
    onError() {
      if (src) markAvatarFailed(src);
    },
    onLoad({ target }) {
      if (!src) return;
      markAvatarLoaded(src);
      if (target instanceof HTMLImageElement && imageIsLetterPlaceholder(target)) drop(src);
    },
  };
}

function drop(src: string): void {
  placeholders.update((before) => new Set([...(before.size < MAX_ANSWERS ? before : []), src]));
}
