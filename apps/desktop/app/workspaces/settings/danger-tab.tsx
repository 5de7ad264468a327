// What can't be undone: leaving a workspace, emptying it, and deleting it.
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import type { WorkspaceReset } from '#shared/service/workspace-admin.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Switch } from '../../core/kit/controls/switch.tsx';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { Disclosure, Row, Section, TabHeader } from '../../core/kit/rows/rows.tsx';
import { ask } from '../../core/service/ask.ts';
import { reasonFor } from '../../core/service/network-error.ts';
import { session } from '../../core/session/session.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import type { SettingsTabProps } from './settings-host.ts';
import { writeWsTabParam } from './tabs.ts';
import './forms.css';

/**
 * Each block appears only with its own right. The heading follows `resetFiles` alone: without that
 * right, the tab speaks of leaving and not of emptying.
 */
export function DangerTab(props: SettingsTabProps): ReactNode {
  const { t } = useTranslation();
  const { leave, resetFiles, remove } = props.rights;
  return (
    <>
      <TabHeader
        tone="danger"
        title={t(resetFiles ? 'wss.danger.title' : 'wss.danger.titleLeave')}
        lede={t(resetFiles ? 'wss.danger.lede' : 'wss.danger.ledeLeave')}
      />
      {leave && <Leave {...props} />}
      {resetFiles && <Reset {...props} />}
      {remove && <Remove {...props} />}
    </>
  );
}

/**
 * Leaving is the removal of one's own membership, through the same kind of route that names a
 * member by id. The person confirms first, and the button turns busy only after that.
 */
function Leave({ workspace, host }: SettingsTabProps): ReactNode {
  const { t } = useTranslation();
  const name = shownWorkspaceName(workspace.name, t);
  const [problem, setProblem] = useState('');
  const [busy, setBusy] = useState(false);
  const leave = async (): Promise<void> => {
    const isSure = await showConfirmOverlay(t('wss.danger.leaveBody', { name }), {
      title: t('wss.danger.leaveTitle', { name }),
      confirmLabel: t('wss.danger.leave'),
      danger: true,
    });
    // Read after the confirmation has closed, so the id is that of whoever is signed in at that
    // moment. Without a user nothing is sent.
    const person = session.get().user?.id;
    if (!isSure || !person) return;
    setBusy(true);
    setProblem('');
    try {
      await ask('DELETE /workspaces/:workspace/members/:member', { workspace: workspace.id, member: person });
      // Called only once the service has accepted the removal. The host takes over from here,
      // which is why `busy` is not cleared on this path.
      host.workspaceLeft(workspace);
    } catch (error) {
      setProblem(reasonFor(error, t('wss.danger.leaveFailed')));
      // Only a failure frees the button, so that the person can try again.
      setBusy(false);
    }
  };
  return (
    <Section>
      <Row
        title={t('wss.danger.leaveRow')}
        sub={t('wss.danger.leaveSub')}
        control={
          <Button look="outline" className="wss-quiet-danger" busy={busy} onClick={() => void leave()}>
            {t('wss.danger.leave')}
          </Button>
        }
      />
      <Problem text={problem} />
    </Section>
  );
}

/**
 * Two switches choose what is deleted, and one request carries both. A single status line tells
 * the outcome, whether it is the counts or the reason for a failure.
 */
function Reset({ workspace, rights, host }: SettingsTabProps): ReactNode {
  const { t } = useTranslation();
  const [deleteFiles, setDeleteFiles] = useState(false);
  const [deleteUsers, setDeleteUsers] = useState(false);
  const [busy, setBusy] = useState(false);
  const [result, setResult] = useState('');
  const isChosen = deleteFiles || deleteUsers;

  const reset = async (): Promise<void> => {
    // Nothing chosen means nothing to ask. A workspace with an empty name stops here too, before
    // the question that would have to name it.
    if (busy || !isChosen || !workspace.name) return;
    // A switch that is off leaves `false` in the list, and `filter(Boolean)` drops it below. With
    // both on, the two texts are joined by " + "; with one on, its text stands alone.
    const scopes = [
      deleteFiles && t('workspaceSettings.resetFilesScope'),
      deleteUsers && t('workspaceSettings.resetUsersScope'),
    ];
    const question = t('workspaceSettings.resetConfirmBody', {
      scope: scopes.filter(Boolean).join(' + '),
      workspace: shownWorkspaceName(workspace.name, t),
    });
    const isSure = await showConfirmOverlay(question, {
      title: t('workspaceSettings.resetConfirmTitle'),
      confirmLabel: t('workspaceSettings.resetConfirmAction'),
      danger: true,
    });
    if (!isSure) return;
    setBusy(true);
    setResult('');
    // `send` stores the answer here instead of returning it, because it is handed to
    // `host.emptying` as a function without a result, and the counts are needed afterwards.
    let answer: WorkspaceReset | null = null;
    const send = async (): Promise<void> => {
      const body = { deleteFiles, deleteUsers };
      const here = { workspace: workspace.id };
      answer = await ask('POST /workspaces/:workspace/reset', here, { body, noRetry: true });
    };
    try {
      // Only deleting files goes through `host.emptying`, which is given the request to run.
      // Removing members alone sends it directly. Either way, a rejection that reaches this line
      // lands in the catch below.
      await (deleteFiles ? host.emptying(workspace, send) : send());
      // Counts that the answer leaves out are told as 0.
      const { foldersDeleted = 0, usersRemoved = 0 }: WorkspaceReset = answer ?? {};
      setResult(t('workspaceSettings.resetDone', { folders: foldersDeleted, users: usersRemoved }));
      // Both switches go back to off, so a second reset needs a fresh choice. When the request
      // fails these lines are skipped, and the choice stands for another try.
      setDeleteFiles(false);
      setDeleteUsers(false);
      host.workspaceUpdated();
      // The page that was open has taken its address along.
      writeWsTabParam('danger');
    } catch (error) {
      setResult(reasonFor(error, t('workspaceSettings.resetFailed')));
    } finally {
      setBusy(false);
    }
  };

  return (
    <Section title={t('wss.danger.reset')} testId="reset">
      <Row
        title={t('wss.danger.files')}
        sub={t('wss.danger.filesSub')}
        control={
          <Switch isOn={deleteFiles} label={t('wss.danger.files')} disabled={busy} onChange={setDeleteFiles} />
        }
      />
      {rights.resetMembers && (
        <Row
          title={t('wss.danger.members')}
          sub={t('wss.danger.membersSub')}
          control={
            <Switch
              isOn={deleteUsers}
              label={t('wss.danger.members')}
              disabled={busy}
              onChange={setDeleteUsers}
            />
          }
        />
      )}
      <div className="ds-row">
        <Button look="danger" busy={busy} disabled={!isChosen} onClick={() => void reset()}>
          {t('wss.danger.resetNow')}
        </Button>
        <p className="ds-row-text" role="status">
          {result}
        </p>
      </div>
    </Section>
  );
}

/**
 * Deleting asks for more than a click: the block is opened first, then the name is typed. What was
 * typed is held here and not inside `Disclosure`, which unmounts its content, so closing and
 * reopening the block keeps it.
 */
function Remove({ workspace, host }: SettingsTabProps): ReactNode {
  const { t } = useTranslation();
  const id = useId();
  const name = shownWorkspaceName(workspace.name, t);
  const [isOpen, setOpen] = useState(false);
  const [typed, setTyped] = useState('');
  const [busy, setBusy] = useState(false);
  const [problem, setProblem] = useState('');
  // Compared with the shown name, the same one that the label asks for, and not with the stored
  // one, which can differ from it.
  const isNamed = sameName(typed, name);

  const remove = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    // The form can also be submitted from the keyboard, so the condition of the button is checked
    // again here.
    if (busy || !isNamed) return;
    setBusy(true);
    setProblem('');
    try {
      // The request runs inside `host.emptying`, as when files are reset. The host hears of the
      // deletion only after this has resolved, so a refused request leaves the workspace in place.
      await host.emptying(workspace, async () => {
        await ask('DELETE /workspaces/:workspace', { workspace: workspace.id });
      });
      host.workspaceDeleted(workspace.id);
    } catch (error) {
      setProblem(reasonFor(error, t('wss.danger.deleteFailed')));
      // As in `Leave`, only a failure frees the button; after a success the host takes over.
      setBusy(false);
    }
  };

  return (
    <Section>
      <Disclosure
        tone="danger"
        title={t('wss.danger.delete')}
        sub={t('wss.danger.deleteSub')}
        action={t('wss.danger.deleteOpen')}
        isOpen={isOpen}
        onToggle={() => setOpen(!isOpen)}
      >
        <form className="wss-form" onSubmit={remove}>
          <label htmlFor={id}>
            {t('wss.danger.typeName', { name })}
            <input
              id={id}
              className="ds-field"
              dir="auto"
              autoComplete="off"
              spellCheck={false}
              value={typed}
              onChange={(event) => setTyped(event.target.value)}
            />
          </label>
          <div className="wss-buttons">
            <Button look="danger" type="submit" busy={busy} disabled={!isNamed}>
              {t('wss.danger.deleteNow')}
            </Button>
            <Problem text={problem} />
          </div>
        </form>
      </Disclosure>
    </Section>
  );
}

/**
 * The paragraph is there even with an empty text, so that an alert appearing in it is announced.
 */
function Problem({ text }: { text: string }): ReactNode {
  return (
    <p className="ds-problem" role="alert">
      {text}
    </p>
  );
}

/** However the keyboard writes quotes and spaces. */
function sameName(typed: string, name: string): boolean {
  // Both sides get the same treatment: ends trimmed, curly single quotes made straight, runs of
  // white space cut to one space, and accents composed, so that an e followed by a combining
  // accent equals é. "Nord’s  Team " becomes "Nord's Team" and matches. Upper and lower case still
  // count: "nord's team" doesn't match.
  const plain = (text: string) => text.trim().replace(/[’‘]/g, "'").replace(/\s+/g, ' ').normalize('NFC');
  return plain(typed) === plain(name);
}
