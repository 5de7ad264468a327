// The person's folders, with the way to who may ask for each.
import { type ReactNode, useState } from 'react';
import { Section } from '../../../core/kit/rows/rows.tsx';
import { MyFolders } from '../../summon/folders/mine/my-folders.tsx';
import { FolderWho, firmsOf } from '../../summon/folders/who/folder-who.tsx';
import type { StepContext } from '../stack/step-context.ts';

export function FoldersRow({ ctx }: { ctx: StepContext }): ReactNode {
  const { t, conn, alone, tm } = ctx;
  const [whoPath, setWhoPath] = useState<string | null>(null);
  return (
    <Section title={t('teammate.folders.title')} sheet={false}>
      <MyFolders {...ctx} firms={firmsOf(conn)} onWho={alone ? undefined : setWhoPath} />
      {whoPath && (
        <FolderWho env={ctx} path={whoPath} teamId={tm.state.workspaceId} onClose={() => setWhoPath(null)} />
      )}
    </Section>
  );
}
