// The person's folders, with the way to who may ask for each.
import { type ReactNode, useState } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Section } from '../../../core/kit/rows/rows.tsx';
import { lastEnv } from '../../rules/cards/last-env.ts';
import { MyFolders } from '../../summon/folders/mine/my-folders.tsx';
import { FolderWho, firmsOf } from '../../summon/folders/who/folder-who.tsx';
import type { StepContext } from '../stack/step-context.ts';

/**
 * For somebody who is alone, both ways to other people are left out: MyFolders gets no `onWho`,
 * and the button that opens the share sheet isn't drawn.
 */
export function FoldersRow({ ctx }: { ctx: StepContext }): ReactNode {
  const { t, conn, alone, tm } = ctx;
  // The path of the folder whose FolderWho is open, or null for none. MyFolders sets it through
  // `onWho`, and closing the panel sets it back to null, which takes the panel away.
  const [whoPath, setWhoPath] = useState<string | null>(null);
  return (
    <Section title={t('teammate.folders.title')} sheet={false}>
      <MyFolders {...ctx} firms={firmsOf(conn)} onWho={alone ? undefined : setWhoPath} />
      {!alone && (
        <Button
          look="outline"
          className="tt-share"
          testId="settings-share"
          onClick={() => lastEnv()?.openSheet('share')}
        >
          {t('teammate.folders.share')}
        </Button>
      )}
      {whoPath && (
        <FolderWho env={ctx} path={whoPath} teamId={tm.state.workspaceId} onClose={() => setWhoPath(null)} />
      )}
    </Section>
  );
}
