// Gives people access to a folder, or to a page through the folder that it lies in, and shows who has it.
import { Check, Globe, Link2 } from 'lucide-react';
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import type { ItemRole } from '#shared/service/sharing.ts';
import { copyText } from '../../core/host/copy-text.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { useUnsaved } from '../../core/overlays/use-unsaved.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { InviteField } from './invite-field.tsx';
import { askAboutLink } from './link-still-on.ts';
import { changeRole, entriesOf, removeEntry, type ShareEntry, withoutChangesOf } from './pending-changes.ts';
import { DirectList, InheritedList } from './people-lists.tsx';
import { ROLE_RANK } from './roles.ts';
import { type FormOption, ShareFormResponses } from './share-form-responses.tsx';
import { pageInFolder, type SharedItem, shareUrl } from './shared-item.ts';
import { useSharing } from './use-sharing.ts';
import './share-dialog.css';

export interface ShareDialogProps {
  item: SharedItem;
  /** The forms in the folder whose answers can be shared too. */
  readForms?(): Promise<FormOption[]>;
  /** Where everybody can see it; null when it isn't published. */
  readLive?(): Promise<LivePlace | null>;
  /** What is on the web is looked after elsewhere: it can be published again there. */
  onPublishing?(): void;
  /** Other people have access than before. */
  onChanged?(): void;
  /** The other way: a link for whoever has it. */
  onShareLink?(): void;
  onClose(): void;
}

export interface LivePlace {
  address: string;
  /** What is saved differs from what people see there. */
  isOld: boolean;
}

/**
 * Changes of role and removals are only queued in changes, and nothing is sent until they are
 * saved; an invitation goes to sharing.invite as soon as the field is submitted. What the list
 * shows is worked out from access and changes on every render, so undoing something means no more
 * than dropping its change. While anything is queued, the save button takes the place of the done
 * button in the footer.
 */
export function ShareDialog(props: ShareDialogProps): ReactNode {
  const { item, onShareLink, onPublishing, onClose } = props;
  const { t } = useTranslation();
  // Empty until the answer is there and also when reading fails, so the choice about form answers
  // appears only once there is a form.
  const forms = useRead(props.readForms) ?? [];
  const live = useRead(props.readLive);
  const [includeResponses, setIncludeResponses] = useState(false);
  const showIncludeResponses = forms.length > 0;
  const sharing = useSharing(item, showIncludeResponses && includeResponses, props.onChanged);
  const { access, changes, error, applying, inviting } = sharing;
  const entries = entriesOf(access, changes);
  // The last part of the first path that isn't empty; the id serves only when neither path is
  // known.
  const folder = leafOf(item.canonicalPath || item.reRootedItemPath || item.itemId);
  const openPage = pageInFolder(item);

  const inviteId = useId();
  // Reported by InviteField. It decides whether the done button submits that form, which it
  // reaches by its id from outside, or simply closes the dialog.
  const [isWaiting, setWaiting] = useState(false);
  /** Whoever types an address and is done means that person, too. */
  const closesNext = useRef(false);
  // InviteField clears itself only on true, so every refusal leaves what was typed. With an
  // address waiting, a click on done first sets closesNext, then the browser submits the form, and
  // the field calls this.
  const invite: typeof sharing.invite = async (...who) => {
    // Pressed once more meanwhile, it still closes.
    if (inviting) return false;
    // closesNext is looked at after the wait, so that pressing done while an invitation is under
    // way counts as well.
    const isIn = await sharing.invite(...who);
    // Before it is known where the folder lies, they wait on the list.
    if (isIn && closesNext.current && (item.canonicalPath || item.reRootedItemPath)) onClose();
    // Reset after a failure too; otherwise the next invitation sent from the field itself would
    // close the dialog.
    closesNext.current = false;
    return isIn;
  };

  const isChanged = changes.length > 0;
  // Closing, the way to the link and the way to publishing all pass through leaveFor, which asks
  // before queued changes are lost. The done button can call onClose directly, as it is there only
  // while nothing is queued.
  const leaveFor = useUnsaved(isChanged, () =>
    showConfirmOverlay(t('shareDialog.dropBody'), {
      title: t('shareDialog.dropTitle'),
      confirmLabel: t('shareDialog.drop'),
      danger: true,
    }),
  );
  // Asks first only when a member's role falls, as from EDITOR (2) to VIEWER (1). The entry's role
  // already includes a queued change, so the comparison is with what the list shows. People who
  // are invited or just added are changed without a question.
  const onRole = async (entry: ShareEntry, role: ItemRole): Promise<void> => {
    // Whoever was writing there can't go on.
    const takesAway = entry.state === 'member' && ROLE_RANK[role] < ROLE_RANK[entry.role];
    const name = entry.displayName;
    const isMeant =
      !takesAway ||
      (await showConfirmOverlay(t('shareDialog.lowerBody', { name }), {
        title: t('shareDialog.lowerTitle'),
        confirmLabel: t('shareDialog.lower'),
      }));
    if (isMeant) sharing.setChanges(changeRole(changes, entry, role));
  };
  // Here changes remains the list of the render in which the button was pressed, so askAboutLink
  // gets what was sent, whatever has become of the queue since. When apply answers false, neither
  // the notice nor the question about the link appears.
  const save = async (): Promise<void> => {
    if (!(await sharing.apply())) return;
    showToast(t('shareDialog.saved'), { kind: 'success' });
    // The link is looked up by path, so there is no question while none is known.
    const path = item.canonicalPath || item.reRootedItemPath;
    if (path) await askAboutLink(changes, { path, name: folder }, t);
  };

  // The placeholder stands only while access is awaited, not after an error. The inherited lists
  // are given access.members and not entries, so they show nothing that is still queued.
  return (
    <QuietDialog
      title={t('shareDialog.title', { name: item.itemName })}
      subtitle={
        item.shareType === 'file'
          ? t('shareDialog.throughFolder', { folder })
          : openPage && t('shareDialog.withOpenPage', { page: openPage })
      }
      width={560}
      testId="share-dialog"
      onClose={() => void leaveFor(onClose)}
      footer={
        <div className="shd-foot">
          <CopyAddress address={shareUrl(item)} />
          {onShareLink && (
            <Button testId="share-by-link" onClick={() => void leaveFor(onShareLink)}>
              {t('shareDialog.byLink')}
            </Button>
          )}
          <span className="shd-gap" />
          {isChanged ? (
            <Button
              look="primary"
              busy={applying}
              disabled={inviting}
              testId="share-save"
              onClick={() => void save()}
            >
              {t('shareDialog.save')}
            </Button>
          ) : (
            <Button
              look="outline"
              {...(isWaiting && { type: 'submit', form: inviteId })}
              onClick={isWaiting ? () => (closesNext.current = true) : onClose}
            >
              {t('shareDialog.done')}
            </Button>
          )}
        </div>
      }
    >
      <InviteField
        formId={inviteId}
        workspaceId={item.workspaceId}
        busy={inviting}
        onInvite={invite}
        onWaiting={setWaiting}
      />
      <p className="shd-problem" role="alert">
        {error}
      </p>
      {showIncludeResponses && (
        <ShareFormResponses
          forms={forms}
          selected={new Set(includeResponses ? forms.map(({ pagePath }) => pagePath) : [])}
          // All of the folder's answers are shared, or none.
          onChange={(_page, isOn) => setIncludeResponses(isOn)}
        />
      )}
      {live && (
        <p className="shd-live">
          <Globe size={16} aria-hidden="true" />
          <span>
            {t('shareDialog.live')}{' '}
            <a href={live.address} target="_blank" rel="noopener noreferrer" dir="ltr">
              {shownAddress(live.address)}
            </a>
          </span>
          {onPublishing && (
            <Button testId="share-publishing" onClick={() => void leaveFor(onPublishing)}>
              {t(live.isOld ? 'drive.publishAgain' : 'drive.publishing')}
            </Button>
          )}
        </p>
      )}
      {!access && !error && item.workspaceId && <Skeleton w="100%" h={44} />}
      {entries.length > 0 && (
        <section>
          <h3 className="shd-heading">{t('shareDialog.people')}</h3>
          <DirectList
            entries={entries}
            disabled={applying || inviting}
            onRole={(entry, role) => void onRole(entry, role)}
            onRemove={(entry) => sharing.setChanges(removeEntry(changes, entry))}
            onUndo={(entry) => sharing.setChanges(withoutChangesOf(changes, entry))}
          />
        </section>
      )}
      {access?.inherited.map((section) => (
        <InheritedList
          key={section.folderId}
          section={section}
          name={section.folderId === item.workspaceId ? shownWorkspaceName(section.name, t) : section.name}
          direct={access.members}
        />
      ))}
    </QuietDialog>
  );
}

/** As people read it. */
function shownAddress(address: string): string {
  // Only for display; the href keeps the address as it is. "Caf%C3%A9" reads "Café", while an
  // encoded slash stays encoded, because decodeURI leaves reserved characters alone.
  try {
    return decodeURI(address).replace(/^https?:\/\//, '');
  } catch {
    // decodeURI throws on a broken percent sequence, which would otherwise take down the whole
    // dialog while it renders.
    return address;
  }
}

const COPIED_MS = 2000;

function CopyAddress({ address }: { address: string }): ReactNode {
  const { t } = useTranslation();
  const [isCopied, setCopied] = useState(false);
  // Takes the tick back after two seconds, and drops the timer when the button goes away. Copying
  // again meanwhile leaves the state true, so the time still runs from the first copy.
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);
  const copy = async (): Promise<void> => {
    // The notice for a failure contains the address, so it can still be read there.
    if (await copyText(address)) setCopied(true);
    else showToast(t('shareDialog.copyFailed', { address }), { kind: 'error' });
  };
  return (
    <Button title={address} testId="share-copy" onClick={() => void copy()}>
      {isCopied ? <Check size={16} aria-hidden="true" /> : <Link2 size={16} aria-hidden="true" />}
      {t(isCopied ? 'common.copied' : 'shareDialog.copyAddress')}
    </Button>
  );
}

/** Read once, while the dialog is open. Without an answer there is nothing to show. */
function useRead<T>(read: (() => Promise<T>) | undefined): T | undefined {
  const [value, setValue] = useState<T>();
  // Keeps the function of the first render, so a caller may pass a new one each time without
  // causing another read. One that is supplied only later is ignored. The wrapping arrow is needed
  // because useState would call a bare function and keep its result.
  const [first] = useState(() => read);
  useEffect(() => {
    // An answer that arrives after the cleanup is dropped.
    let isWanted = true;
    first?.().then(
      (found) => isWanted && setValue(found),
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, [first]);
  // Undefined means no reader, no answer yet, or a failure, which is swallowed here. Null can be a
  // real answer, as for a folder that isn't published; the dialog shows nothing in either case.
  return value;
}
