// What somebody asks of the person, in their own words.
import type { ReactNode } from 'react';
import { firstOf } from '../../people/names.ts';
import type { ThreadEnv } from '../../thread-env.ts';
import type { OwnerItem } from '../../view-model/thread.ts';
import { Row, type RowProps } from '../row.tsx';
import { Sender } from '../sender.tsx';

/**
 * Draws an incoming ask on the other side, with the requester's fields renamed to the owner fields
 * that Sender reads. An ask of scope team gets a line from teamAskLine above its bubble, and an
 * empty text gives way to a note in italics.
 */
export function AskIn({ item: { key, r }, env, live }: RowProps<OwnerItem>): ReactNode {
  const { userId, displayName, avatarUrl } = r.requester;
  const sender = { ownerId: userId, ownerName: displayName, ownerAvatarUrl: avatarUrl };
  return (
    <Row k={key} side="theirs" live={live}>
      <Sender env={env} target={sender} />
      <div className="tw-asked">
        {r.scope === 'team' && <p className="tt-quiet">{teamAskLine(env, displayName)}</p>}
        <p className="tt-bubble" dir="auto">
          {r.text || <i>{env.t('teammate.thread.wordsRemoved')}</i>}
        </p>
      </div>
    </Row>
  );
}

/** Heads an ask that went to everybody. */
export function teamAskLine({ t, tm }: Pick<ThreadEnv, 't' | 'tm'>, requester: string): string {
  const { workspaces, workspaceId } = tm.state;
  // The name is found only if the current workspace is listed and of kind STANDARD; otherwise team
  // is undefined and the wording without a team is used.
  const team = workspaces.find(({ id, kind }) => id === workspaceId && kind === 'STANDARD')?.name;
  const name = firstOf(requester);
  return team
    ? t('teammate.main.askedEveryone', { name, team })
    : t('teammate.main.askedEveryoneAny', { name });
}
