// The work of the share dialog: who has access, what the person has changed, and what is sent for it.

import { useCallback, useEffect, useRef, useState } from 'react';
import type { Contact, ItemAccess, ItemRole } from '#shared/service/sharing.ts';
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { announceFeatureUsed } from '../../core/engagement/feature-used.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { ask } from '../../core/service/ask.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { keepContact } from './contacts.ts';
import { type ShareAction, safeErrorMessage } from './error-text.ts';
import { type PendingChange, queueAddition, withoutAdditionOf } from './pending-changes.ts';
import type { SharedItem } from './shared-item.ts';

export interface Sharing {
  /** Null until it is known. */
  access: ItemAccess | null;
  changes: readonly PendingChange[];
  setChanges(next: PendingChange[]): void;
  inviting: boolean;
  applying: boolean;
  error: string;
  /** Answers whether they have access or an invitation now. */
  invite(typed: string, picked: Contact | null, role: ItemRole): Promise<boolean>;
  /** Sends everything that has changed. Answers whether all of it went through. */
  apply(): Promise<boolean>;
}

/** `onChanged` hears each time that other people have access. */
export function useSharing(item: SharedItem, withResponses: boolean, onChanged?: () => void): Sharing {
  const { t } = useTranslation();
  const { workspaceId, canonicalPath, reRootedItemPath } = item;
  const place = canonicalPath || reRootedItemPath;
  const [access, setAccess] = useState<ItemAccess | null>(null);
  const [changes, setChanges] = useState<readonly PendingChange[]>([]);
  const [running, setRunning] = useState<'invite' | 'apply' | null>(null);
  const [error, setError] = useState('');
  const isRunning = useRef(false);
  const resolvedFolderId = useRef<string>(undefined);

  const load = useCallback(
    async (folder: string) => {
      const here = { workspace: workspaceId ?? '' };
      const answer = await ask('GET /workspaces/:workspace/share', here, { query: { path: folder } });
      resolvedFolderId.current = answer.folderId;
      setAccess(answer);
    },
    [workspaceId],
  );
  useEffect(() => {
    if (workspaceId && place) load(place).catch((failure) => setError(safeErrorMessage(t, failure, 'load')));
  }, [workspaceId, place, load, t]);

  const give = (emailOrUserId: string, role: ItemRole) =>
    ask(
      'POST /workspaces/:workspace/share',
      { workspace: workspaceId ?? '' },
      {
        body: {
          folderId: place!,
          emailOrUserId,
          role,
          itemType: item.shareType,
          itemName: item.itemName,
          ...(withResponses && { includeResponses: true }),
        },
        noRetry: true,
      },
    );

  /** One thing at a time. */
  const run = async (what: 'invite' | 'apply', work: () => Promise<boolean>): Promise<boolean> => {
    if (isRunning.current) return false;
    isRunning.current = true;
    setRunning(what);
    setError('');
    try {
      return await work();
    } finally {
      isRunning.current = false;
      setRunning(null);
    }
  };

  return {
    access,
    changes,
    error,
    inviting: running === 'invite',
    applying: running === 'apply',
    setChanges(next) {
      setError('');
      setChanges(next);
    },
    async invite(typed, picked, role) {
      const target = picked?.email || picked?.userId || typed.trim();
      if (!target || !workspaceId || isRunning.current) return false;
      if (!place) {
        setChanges((now) => queueAddition(now, target, role));
        return true;
      }
      return run('invite', async () => {
        trackFeature('share.invite', { variant: role.toLowerCase() });
        setChanges((now) => queueAddition(now, target, role));
        try {
          const { folderId, invited } = await give(target, role);
          onChanged?.();
          announceFeatureUsed('share');
          setChanges((now) => withoutAdditionOf(now, target));
          const name = picked?.displayName || picked?.email || target;
          keepContact(
            picked ?? (target.includes('@') ? { email: target } : { userId: target, displayName: name }),
          );
          showToast(t(invited ? 'shareDialog.emailed' : 'shareDialog.hasAccess', { name }), {
            kind: 'success',
          });
          // They have access, whether the new list comes or not.
          await load(folderId ?? resolvedFolderId.current ?? place).catch(() => {});
          return true;
        } catch (failure) {
          setError(safeErrorMessage(t, failure, 'add'));
          return false;
        }
      });
    },
    apply: () =>
      run('apply', async () => {
        if (!workspaceId || !place) return false;
        for (const change of changes) {
          try {
            if (change.kind === 'add') await give(change.emailOrUserId, change.role);
            else {
              const role = change.kind === 'role' ? change.role : null;
              const folderId = resolvedFolderId.current ?? place;
              const body = { folderId, emailOrUserId: change.userId, role };
              const here = { workspace: workspaceId };
              setAccess(await ask('PATCH /workspaces/:workspace/share', here, { body, noRetry: true }));
            }
            onChanged?.();
            setChanges((now) => now.filter((one) => one !== change));
          } catch (failure) {
            setError(safeErrorMessage(t, failure, change.kind satisfies ShareAction));
            return false;
          }
        }
        await load(resolvedFolderId.current ?? place).catch(() => {});
        return true;
      }),
  };
}
