// The person's folders, and what a team can ask for, over folders that exist only here.
import { type ReactNode, useState } from 'react';
import { FolderPickHelp } from '../teammate/summon/folders/browser/folder-lines.tsx';
import { MyFolders } from '../teammate/summon/folders/mine/my-folders.tsx';
import { foldersHost } from '../teammate/summon/folders/sample-folders.ts';
import { TeamShareBody } from '../teammate/summon/folders/sharing/team-share-body.tsx';
import { useTeamSwitch } from '../teammate/summon/folders/sharing/team-switch.ts';
import { TryPanel } from '../teammate/summon/folders/sharing/try/try-panel.tsx';
import { useTeamShare } from '../teammate/thread/reach/use-team-share.ts';
import { ScriptedThread } from '../teammate/thread/scripted/scripted-thread.tsx';
import type { ThreadEnv } from '../teammate/thread/thread-env.ts';
import { KitRow } from './kit-row.tsx';

/**
 * Both rows work from the one env that ScriptedThread hands to its child, and the help for a
 * blocked pick needs only its t. The callbacks are empty, so choosing a person or another folder
 * leads nowhere.
 */
export function FolderPieces(): ReactNode {
  // The initialiser runs once per mount, so a new render keeps the same host and what has been
  // done to it.
  const [host] = useState(() => foldersHost());
  return (
    <ScriptedThread host={host} thread="self">
      {(env) => (
        <div
          style={{
            display: 'grid',
            gridTemplateColumns: 'minmax(0, 1fr)',
            gap: 24,
            width: 560,
            maxWidth: '100%',
          }}
        >
          <KitRow name="My folders">
            <MyFolders {...env} firms={NO_FIRMS} onWho={() => {}} />
          </KitRow>
          <KitRow name="What a team can ask for">
            <Sharing env={env} />
          </KitRow>
          <FolderPickHelp t={env.t} help="blocked" os="linux" canDrop onChooseAgain={() => {}} />
        </div>
      )}
    </ScriptedThread>
  );
}

/**
 * One array for all renders: a literal [] in the JSX would be a new value each time and look like
 * a changed prop. As never[] it fits a list of any element type.
 */
const NO_FIRMS: never[] = [];

/**
 * A component of its own because its two hooks need env, which exists only inside ScriptedThread's
 * child function, where hooks can't be called directly.
 */
function Sharing({ env }: { env: ThreadEnv }): ReactNode {
  const share = useTeamShare(env.tm, env.host);
  const teamSwitch = useTeamSwitch(env.tm, env.host);
  // With no team in the list this is undefined: the body then gets null, and the panel for trying
  // is left out.
  const [team] = share.teams;
  return (
    <div style={{ display: 'grid', gap: 16 }}>
      <TeamShareBody
        {...env}
        team={team ?? null}
        share={share}
        inBrowser={false}
        teamSwitch={teamSwitch}
        ceilingOff={false}
        canLift={false}
        firms={NO_FIRMS}
        onWho={() => {}}
      />
      {team && <TryPanel t={env.t} host={env.host} team={team} person={null} version={0} />}
    </div>
  );
}
