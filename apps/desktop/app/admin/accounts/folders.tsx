// The workspaces of somebody, the folders of the one that is open, and whom each folder is shared with.
import { ChevronDown, ChevronRight } from 'lucide-react';
import { type FormEvent, type ReactNode, useRef, useState } from 'react';
import {
  FOLDER_ROLES,
  type FolderForStaff,
  type FolderRole,
  type FoundAccount,
} from '#shared/service/admin/accounts.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { Field, Pill } from '../kit/pieces.tsx';
import { api } from '../requests/api.ts';
import type { RunAction } from './run-action.ts';

/**
 * Worded for the role menu. The list of members uses the same words in small letters, as in '(may
 * read)'.
 */
const ROLE_NAMES: Readonly<Record<FolderRole, string>> = { VIEWER: 'May read', EDITOR: 'May write' };

/**
 * The id is encoded, so a slash in it can't change the path. The members' address is built on top
 * of this one.
 */
const foldersOf = (workspace: string) =>
  `/api/v1/sys-admin/workspaces/${encodeURIComponent(workspace)}/folders`;

/**
 * `roles` is keyed by the workspace's id and may lack an entry, in which case no pill is drawn.
 * `run` and `busy` should come from the same `useRunAction`, so that the buttons are off while a
 * change runs.
 */
export interface WorkspaceFoldersProps extends Pick<FoundAccount, 'workspaces' | 'roles'> {
  run: RunAction;
  busy: boolean;
}

export function WorkspaceFolders({ workspaces, roles, run, busy }: WorkspaceFoldersProps): ReactNode {
  // At most one workspace is open, and null means none. Closing it keeps its folders in the cache.
  const [open, setOpen] = useState<string | null>(null);
  /** By the workspace's id. */
  const [cache, setCache] = useState<Readonly<Record<string, readonly FolderForStaff[]>>>({});
  // One counter serves all workspaces. If a second one is opened before the first has answered,
  // the first answer is dropped, and that workspace is asked for again when it is next opened.
  const newest = useRef(0);

  // Asks the service whatever the cache holds. A failure becomes a toast and isn't thrown, so
  // `addMember` still counts as a success when only the reading afterwards fails; the folders
  // known before stay.
  async function reloadFolders(workspace: string): Promise<void> {
    const own = ++newest.current;
    try {
      const { folders = [] } = await api<{ folders?: FolderForStaff[] }>('GET', foldersOf(workspace));
      if (own === newest.current) setCache((known) => ({ ...known, [workspace]: folders }));
    } catch (failure) {
      showToast(apiErr(failure), { kind: 'error' });
    }
  }
  // Decides by the `open` of this render, so closing never sends a request. An empty list is
  // truthy in the cache, so a workspace known to have no folders isn't asked for again.
  const loadFolders = (workspace: string): void => {
    setOpen(open === workspace ? null : workspace);
    if (open !== workspace && !cache[workspace]) void reloadFolders(workspace);
  };
  // Answers true only when the service took the member, and the row relies on that to clear its
  // field. Afterwards the folders are read anew past the cache, or the new member wouldn't appear.
  const addMember = async (
    workspace: string,
    folder: string,
    typed: string,
    role: FolderRole,
  ): Promise<boolean> => {
    const email = typed.trim();
    if (!email) {
      showToast('Member email is required.', { kind: 'error' });
      return false;
    }
    const members = `${foldersOf(workspace)}/${encodeURIComponent(folder)}/members`;
    return run(
      'Member added',
      () => api('POST', members, { email, role }),
      () => reloadFolders(workspace),
    );
  };

  // Until the first answer is there `cache[id]` is undefined, so neither rows nor the sentence
  // about no folders is shown. Only a list that came back empty counts as none.
  return (
    <div className="sa-workspaces">
      <h3>Workspaces</h3>
      {workspaces.length === 0 && <p>They belong to none.</p>}
      {workspaces.map(({ id, name, slug, memberCount }) => (
        <section key={id}>
          <Button aria-expanded={open === id} onClick={() => loadFolders(id)}>
            {open === id ? (
              <ChevronDown size={16} aria-hidden="true" />
            ) : (
              <ChevronRight size={16} aria-hidden="true" />
            )}
            <span>
              {name} · {slug} · {memberCount} {memberCount === 1 ? 'person' : 'people'}
            </span>
            {roles[id] && (
              <Pill tone="neutral" dot={false}>
                {roles[id].toLowerCase()}
              </Pill>
            )}
          </Button>
          {open === id && cache[id]?.length === 0 && <p>It has no folders.</p>}
          {open === id &&
            cache[id]?.map((folder) => (
              <FolderRow
                key={folder.id}
                folder={folder}
                busy={busy}
                addMember={(email, role) => addMember(id, folder.id, email, role)}
              />
            ))}
        </section>
      ))}
    </div>
  );
}

interface FolderRowProps {
  folder: FolderForStaff;
  busy: boolean;
  addMember(email: string, role: FolderRole): Promise<boolean>;
}

/**
 * Each row keeps its own draft of email and role, while `busy` is shared: a change in one folder
 * turns off the buttons of the others.
 */
function FolderRow({ folder: { name, members }, busy, addMember }: FolderRowProps): ReactNode {
  const [email, setEmail] = useState('');
  const [role, setRole] = useState<FolderRole>('VIEWER');
  // `email` is what was submitted and `now` is what stands in the field when the answer comes.
  // They are compared so that only the submitted text is cleared; after a failure it stays and can
  // be corrected.
  const submit = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    // The next one may be typed meanwhile.
    if (!busy && (await addMember(email, role))) setEmail((now) => (now === email ? '' : now));
  };
  return (
    <div className="sa-folder">
      <strong dir="auto">{name}</strong>
      <small>
        {members.length === 0
          ? 'Shared with nobody'
          : members.map((one) => `${one.displayName} (${ROLE_NAMES[one.role].toLowerCase()})`).join(', ')}
      </small>
      <form
        className="sa-form"
        aria-label={`Let somebody into ${name}`}
        onSubmit={(event) => void submit(event)}
      >
        <Field label="Member email">
          <input
            className="ds-field"
            inputMode="email"
            autoComplete="off"
            value={email}
            onChange={({ target }) => setEmail(target.value)}
          />
        </Field>
        <Field label="Role">
          <select
            className="ds-field"
            value={role}
            onChange={({ target }) => setRole(target.value as FolderRole)}
          >
            {FOLDER_ROLES.map((one) => (
              <option key={one} value={one}>
                {ROLE_NAMES[one]}
              </option>
            ))}
          </select>
        </Field>
        <Button type="submit" look="outline" disabled={busy}>
          Add member
        </Button>
      </form>
    </div>
  );
}
