// The staff's section about one workspace: what it has on the web, taking all of that down, and giving back its home page.
import { type FormEvent, type ReactNode, useRef, useState } from 'react';
import type { FoundWorkspace, MatchedOn, UnpublishResult } from '#shared/service/admin/accounts.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { workspaceSiteHost, workspaceSiteUrl } from '../../exports/public-address.ts';
import { keepKeyboard } from '../kit/keyboard-back.ts';
import { Field, Panel } from '../kit/pieces.tsx';
import { api } from '../requests/api.ts';
import '../../core/staff/staff.css';
import './accounts.css';
import { apiErr } from '../../core/service/api-err.ts';
import { Stat } from './stat.tsx';

/**
 * Each wording ends the sentence 'Found by its …'. The `Record` type makes the compiler ask for a
 * wording when `MatchedOn` gains a value.
 */
const MATCHED_ON_LABEL: Readonly<Record<MatchedOn, string>> = {
  'sites-handle': 'published-site handle',
  slug: 'workspace slug',
  publicId: 'public id',
  id: 'internal id',
  'old-slug': 'OLD slug (workspace has since been renamed)',
};

const WORKSPACES = '/api/v1/sys-admin/workspaces';

/**
 * A lookup fills `found`, and both changes take their workspace from there, not from the search
 * field, which may hold other text by then. After a change the same workspace is read again to
 * bring the figures up to date.
 */
export function SysAdminWorkspaceManagement(): ReactNode {
  const [identifier, setIdentifier] = useState('');
  const [error, setError] = useState('');
  const [found, setFound] = useState<FoundWorkspace | null>(null);
  // Kept apart from `found`, so the report outlasts the reading that follows a takedown. The next
  // lookup clears it.
  const [result, setResult] = useState<UnpublishResult | null>(null);
  const [confirmSlug, setConfirmSlug] = useState('');
  const [unpublishReason, setUnpublishReason] = useState('');
  const [restoreReason, setRestoreReason] = useState('');
  // True during a takedown or a restore, including the reading afterwards. It stops lookups as
  // well, while a running lookup stops only the two changes.
  const [isChanging, setBusy] = useState(false);
  /** What is looked up now. Another workspace can be asked for meanwhile. */
  const [looking, setLooking] = useState<string | null>(null);
  const newest = useRef(0);
  // Changes also wait for a lookup, because the workspace on the screen may be about to be
  // replaced.
  const busy = isChanging || looking !== null;
  const resultPanel = useRef<HTMLDivElement>(null);

  const findBy = (text: string) =>
    api<FoundWorkspace>('GET', `${WORKSPACES}/lookup?identifier=${encodeURIComponent(text)}`);

  async function lookup(event: FormEvent): Promise<void> {
    event.preventDefault();
    const wanted = identifier.trim();
    // With 'quay' under way, Enter on 'quay' again does nothing, but 'pier' goes out at once and
    // overtakes it.
    if (isChanging || looking === wanted) return;
    // Returns before the counter moves, so an empty field neither disturbs a running lookup nor
    // removes the workspace on the screen.
    if (!wanted) return setError('Enter a workspace identifier to look up.');
    // If quay gets 1 and pier gets 2, quay's answer finds 2 in the ref and is dropped, whichever
    // arrives first.
    const own = ++newest.current;
    setLooking(wanted);
    setError('');
    setResult(null);
    // The confirmation and both reasons were typed for the workspace shown so far and must not
    // carry over to the next one.
    setConfirmSlug('');
    setUnpublishReason('');
    setRestoreReason('');
    try {
      const answer = await findBy(wanted);
      if (own !== newest.current) return;
      setFound(answer);
    } catch (failure) {
      if (own !== newest.current) return;
      // After a failed lookup the previous workspace goes too, so nobody acts on it in the belief
      // that it is the one asked for.
      setFound(null);
      setError(apiErr(failure));
    }
    // Only the newest lookup gets here, since an overtaken one has returned above. Otherwise an
    // old answer would mark the lookup still under way as finished.
    setLooking(null);
  }

  /** By its id: what was typed may name another workspace by now. */
  async function refreshPreview({ workspace, matchedOn }: FoundWorkspace): Promise<void> {
    // A failed reading is swallowed: the change itself went through, and the older figures stay on
    // the screen.
    const now = await findBy(workspace.id).catch(() => null);
    // This lookup went by the id, so its own `matchedOn` needn't say how staff found the
    // workspace. The first one is kept for the subtitle.
    if (now) setFound({ ...now, matchedOn });
  }

  async function unpublish(event: FormEvent): Promise<void> {
    event.preventDefault();
    // Repeats the condition of the button, so the rule holds however the form is submitted. Only
    // outer spaces are forgiven: ' quay ' matches 'quay', 'Quay' doesn't.
    if (busy || !found || confirmSlug.trim() !== found.workspace.slug) return;
    // Called before `setBusy` turns the button off, as a disabled control can lose the focus. The
    // function it returns runs in `finally`, after success and failure alike.
    const returnKeyboard = keepKeyboard();
    setBusy(true);
    try {
      const done = await api<UnpublishResult>('POST', `${WORKSPACES}/unpublish`, {
        identifier: found.workspace.id,
        confirmSlug: confirmSlug.trim(),
        reason: unpublishReason.trim(),
      });
      setResult(done);
      setConfirmSlug('');
      // The result panel is drawn only after `setResult` has been rendered, so its ref may still
      // be null here. The next frame gives React time to put it in place.
      requestAnimationFrame(() => resultPanel.current?.scrollIntoView({ behavior: 'smooth', block: 'center' }));
      // Errors can come with a successful answer. The result panel then lists them under the
      // number of pages taken down, and a missing list counts as none.
      const failed = done.errors?.length ?? 0;
      if (failed > 0) {
        const errors = failed === 1 ? '1 error' : `${failed} errors`;
        showToast(`Unpublished with ${errors} — see the result panel.`, { kind: 'error' });
      } else showToast(`Unpublished ${done.slug} ✓`, { kind: 'success' });
      // Still inside the busy stretch, so no lookup can start and then be overwritten by this
      // older workspace. A failed reading is caught in `refreshPreview` and so can't be reported
      // as a failed takedown.
      await refreshPreview(found);
    } catch (failure) {
      showToast(`Unpublish failed: ${apiErr(failure)}`, { kind: 'error' });
    } finally {
      setBusy(false);
      returnKeyboard();
    }
  }

  // Needs no typed confirmation, unlike the takedown. The reason is cleared once the service has
  // answered, even if there was nothing to restore; after a failure it stays for another try.
  async function restorePublicPage(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (busy || !found) return;
    const returnKeyboard = keepKeyboard();
    setBusy(true);
    try {
      const { restored, slug } = await api<{ restored?: boolean; slug?: string }>(
        'POST',
        `${WORKSPACES}/restore-public-page`,
        { identifier: found.workspace.id, reason: restoreReason.trim() },
      );
      // An answer without `restored` is no failure: the page wasn't down, so staff get a neutral
      // notice.
      if (restored) showToast(`Home page re-enabled for ${slug} ✓`, { kind: 'success' });
      else showToast('Nothing to restore — the home page was not gated off.', { kind: 'info' });
      setRestoreReason('');
      await refreshPreview(found);
    } catch (failure) {
      showToast(`Restore failed: ${apiErr(failure)}`, { kind: 'error' });
    } finally {
      setBusy(false);
      returnKeyboard();
    }
  }

  // The lookup button is busy only while the text in its field is the text being looked up. Typing
  // another name frees it, which is what lets one lookup overtake another.
  return (
    <div className="pst-section sa-people">
      <h1>Workspaces</h1>
      <Panel title="Look a workspace up">
        <form className="sa-form" onSubmit={(event) => void lookup(event)}>
          <Field label="Workspace">
            <input
              placeholder="Address, site or id"
              className="ds-field"
              autoComplete="off"
              value={identifier}
              onChange={({ target }) => setIdentifier(target.value)}
            />
          </Field>
          <Button type="submit" look="primary" busy={isChanging || looking === identifier.trim()}>
            Look up
          </Button>
        </form>
        {error && <p role="alert">{error}</p>}
      </Panel>
      {found && (
        <Panel title={found.workspace.name} subtitle={`Found by its ${MATCHED_ON_LABEL[found.matchedOn]}`}>
          <p className="sa-site">
            <a href={workspaceSiteUrl(found.workspace.slug)}>{workspaceSiteHost(found.workspace.slug)}</a>
          </p>
          <div className="sa-stats">
            <Stat label="Public pages" value={found.preview.publicPages} />
            <Stat label="Pages with a link" value={found.preview.unlistedPages} />
            <Stat label="Members" value={found.preview.members} />
          </div>
          {found.preview.publicUnpublishedAt && (
            <p>Its home page was taken down {new Date(found.preview.publicUnpublishedAt).toLocaleString()}.</p>
          )}
          <form className="sa-form" aria-label="Unpublish" onSubmit={(event) => void unpublish(event)}>
            <Field label={`Type “${found.workspace.slug}” to take all of it off the web`}>
              <input
                className="ds-field"
                autoComplete="off"
                spellCheck={false}
                value={confirmSlug}
                onChange={({ target }) => setConfirmSlug(target.value)}
              />
            </Field>
            <Field label="Why it is taken down">
              <input
                className="ds-field"
                value={unpublishReason}
                onChange={({ target }) => setUnpublishReason(target.value)}
              />
            </Field>
            <Button type="submit" look="danger" disabled={busy || confirmSlug.trim() !== found.workspace.slug}>
              Unpublish
            </Button>
          </form>
          <form className="sa-form" aria-label="Home page" onSubmit={(event) => void restorePublicPage(event)}>
            <Field label="Why the home page comes back">
              <input
                className="ds-field"
                value={restoreReason}
                onChange={({ target }) => setRestoreReason(target.value)}
              />
            </Field>
            <Button type="submit" look="outline" disabled={busy}>
              Restore the home page
            </Button>
          </form>
        </Panel>
      )}
      {result && (
        <div ref={resultPanel}>
          <Panel title={`Taken down: ${result.slug}`}>
            <Stat label="Pages taken down" value={result.pages} />
            {result.errors?.map((one) => (
              <p key={one} role="alert">
                {one}
              </p>
            ))}
          </Panel>
        </div>
      )}
    </div>
  );
}
