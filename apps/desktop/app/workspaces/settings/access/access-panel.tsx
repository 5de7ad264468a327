// Who gets into a workspace without a personal invitation, and who is kept out.
import { type ReactNode, useState } from 'react';
import { Section, TabHeader } from '../../../core/kit/rows/rows.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { LoadedRows } from '../loaded-rows.tsx';
import type { SettingsTabProps } from '../settings-host.ts';
import { useNoteUnsaved } from '../use-note-unsaved.ts';
import { BlockedAddresses } from './blocked-addresses.tsx';
import { Domains } from './domains.tsx';
import { JoinCodes } from './join-codes.tsx';
import { JoinLink } from './join-link.tsx';
import { Roster } from './roster.tsx';
import { useAccess } from './use-access.ts';
import './access-panel.css';

/**
 * Fetches the access settings of a workspace through useAccess and hands the one result, as
 * `door`, to five sections, which read from it and make their changes through it. Until there is
 * an answer, or when there is a failure, LoadedRows stands on top; a failure beside an earlier
 * answer leaves the sections in place below it.
 */
export function WorkspaceAccessPanel({ workspace, rights, onUnsaved }: SettingsTabProps): ReactNode {
  const { t } = useTranslation();
  const loaded = useAccess(workspace.id);
  // Two sections report unsaved input, each to a flag of its own. With a shared one, the link
  // texts being saved would wipe out the warning for a list still being typed.
  const [isTextTyped, noteText] = useState(false);
  const [isListTyped, noteList] = useState(false);
  useNoteUnsaved(isTextTyped || isListTyped, onUnsaved);
  return (
    <>
      <TabHeader title={t('access.title')} lede={t('access.lede')} />
      {(loaded.failure !== null || !loaded.answer) && (
        <Section>
          <LoadedRows loaded={loaded}>{() => null}</LoadedRows>
        </Section>
      )}
      {loaded.answer && (
        <>
          <JoinLink door={loaded.answer} onUnsaved={noteText} />
          <JoinCodes door={loaded.answer} roles={rights.rolesToGive} />
          <Domains door={loaded.answer} />
          <Roster door={loaded.answer} roles={rights.rolesToGive} onUnsaved={noteList} />
          <BlockedAddresses door={loaded.answer} />
        </>
      )}
    </>
  );
}
