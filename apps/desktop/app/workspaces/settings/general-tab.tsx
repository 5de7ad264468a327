// What a workspace is called, its picture and its address. Whoever may not change them reads them here.
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { foldLatinSpecials } from '#shared/text/character-map.ts';
import { fold } from '#shared/text/fold.ts';
import { chooseFiles } from '../../core/host/choose-files.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Chip } from '../../core/kit/controls/chip.tsx';
import { Row, SavedCheck, Section, TabHeader } from '../../core/kit/rows/rows.tsx';
import { linkForOthers } from '../../core/service/link-for-others.ts';
import { reasonFor } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { WorkspaceAvatar } from '../../core/workspace/workspace-avatar.tsx';
import { workspaceAvatarColor } from '../../core/workspace/workspace-colour.ts';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { prepareImageUpload } from '../../drive/files/image-upload.ts';
import { MakeCopySection } from './copy/make-copy-section.tsx';
import { pictureProblem } from './picture-problem.ts';
import { roleLabel } from './role-select.tsx';
import type { SettingsTabProps } from './settings-host.ts';
import { type AddressState, useAddressCheck } from './use-address-check.ts';
import { useNoteUnsaved } from './use-note-unsaved.ts';
import './forms.css';

/**
 * Applied by `addressFrom` to what is typed, after the conversion, so it counts the characters of
 * the finished address.
 */
const ADDRESS_MAX = 40;
/**
 * Enforced by the `maxLength` of the input alone; `save` doesn't check it again.
 */
const NAME_MAX = 80;

/**
 * `rights.change` picks between the form and the plain facts. The person's role and the copy
 * section come after either of them, and the copy section decides for itself whether it shows.
 */
export function GeneralTab(props: SettingsTabProps): ReactNode {
  const { t } = useTranslation();
  const { workspace, rights } = props;
  return (
    <>
      <TabHeader title={t('wss.general.title')} lede={t('wss.general.lede')} />
      {rights.change ? <Editor {...props} /> : <Facts {...props} />}
      <Section title={t('wss.general.you')}>
        <Row title={t('wss.general.role')} control={t(roleLabel(workspace.role))} />
      </Section>
      <MakeCopySection {...props} />
    </>
  );
}

function Facts({ workspace }: SettingsTabProps): ReactNode {
  const { t } = useTranslation();
  return (
    <Section>
      <Row
        face={<Face workspace={workspace} />}
        title={shownWorkspaceName(workspace.name, t)}
        sub={addressOf(workspace.slug)}
      />
    </Section>
  );
}

/**
 * There are two ways to save. Name and address wait for the form to be submitted, while a picture
 * is sent as soon as it is chosen or removed. Both go through `send`, so they share the busy
 * state, the error text and the saved mark, and never run at once.
 */
function Editor({ workspace, host, onUnsaved }: SettingsTabProps): ReactNode {
  const { t } = useTranslation();
  const id = useId();
  // Name and address are copied from the workspace on mount only. A later change of the workspace
  // doesn't overwrite what is being typed.
  const [name, setName] = useState(workspace.name);
  const [typed, setTyped] = useState(workspace.slug);
  const [busy, setBusy] = useState<'fields' | 'picture' | null>(null);
  const [problem, setProblem] = useState('');
  const [saved, setSaved] = useState(0);
  // The field may end in a hyphen while someone is typing, because another word may follow. What
  // is checked, compared and sent is the address without it: "cafe-nord-" counts as "cafe-nord".
  const slug = typed.replace(/-+$/, '');
  const check = useAddressCheck(slug, workspace);
  // Holds only the fields that differ, since spreading `false` adds nothing. "Nord " for a
  // workspace called "Nord" is no change. Once the workspace arrives with the new values, the
  // object is empty again and the form no longer counts as unsaved.
  const changes = {
    ...(name.trim() !== workspace.name && { name: name.trim() }),
    ...(slug !== workspace.slug && { slug }),
  };
  const hasChanges = Object.keys(changes).length > 0;
  useNoteUnsaved(hasChanges, onUnsaved);
  // An address that is still being checked is not refused, so the button stays usable in the
  // meantime.
  const isRefused = check.state === 'invalid' || check.state === 'unavailable';

  // Runs one change at a time, and `what` decides which button shows as busy. A call during
  // another change returns without running it.
  const send = async (what: 'fields' | 'picture', change: () => Promise<void>): Promise<void> => {
    if (busy) return;
    setBusy(what);
    setProblem('');
    try {
      await change();
      // Used as the nonce of `SavedCheck`: each success raises it, so the mark appears again even
      // for two saves in a row. The function form counts from the latest value, not from the one
      // of this render.
      setSaved((count) => count + 1);
    } catch (error) {
      // The picture's own explanation comes first; the general reason is used when there is none.
      setProblem(pictureProblem(error, t) ?? reasonFor(error, t('wss.general.saveFailed')));
    } finally {
      setBusy(null);
    }
  };
  const save = (event: FormEvent): void => {
    event.preventDefault();
    // An empty name differs from the stored one and so leaves the button enabled; this is where it
    // is stopped. It holds back a changed address as well.
    if (!name.trim()) setProblem(t('wss.general.nameRequired'));
    else if (hasChanges && !isRefused) {
      // Makes the field show exactly what is sent, without hyphens at the end.
      setTyped(slug);
      void send('fields', () => host.change(workspace, changes));
    }
  };
  const choosePicture = async (): Promise<void> => {
    // Closing the chooser without a file leaves `file` undefined, and nothing turns busy.
    const [file] = await chooseFiles({ accept: 'image/*' });
    if (!file) return;
    // The image is prepared inside `send`, so a file that can't be read ends in the same error
    // text as a failed upload, and the button is busy during both steps.
    await send('picture', async () => {
      const { content, contentType } = await prepareImageUpload(file, { max: 256 });
      // The picture travels inside the change itself, as a data URL that starts like
      // "data:image/png;base64,". Removing it sends null for the same field.
      await host.change(workspace, { avatarUrl: `data:${contentType};base64,${content}` });
    });
  };

  return (
    <form onSubmit={save}>
      <Section>
        <Row
          face={<Face workspace={workspace} />}
          title={t('wss.general.picture')}
          sub={t('wss.general.pictureSub')}
          control={
            <>
              <Button look="outline" busy={busy === 'picture'} onClick={() => void choosePicture()}>
                {t('wss.general.choosePicture')}
              </Button>
              {workspace.avatarUrl && (
                <Button onClick={() => void send('picture', () => host.change(workspace, { avatarUrl: null }))}>
                  {t('wss.general.removePicture')}
                </Button>
              )}
            </>
          }
        />
        <Row
          stack
          labels={`${id}-name`}
          title={t('wss.general.name')}
          control={
            <input
              id={`${id}-name`}
              className="ds-field"
              dir="auto"
              autoComplete="off"
              maxLength={NAME_MAX}
              value={name}
              onChange={(event) => setName(event.target.value)}
            />
          }
        />
        <Row
          stack
          labels={`${id}-address`}
          title={t('wss.general.address')}
          sub={
            slug === workspace.slug
              ? addressOf(slug)
              : t('wss.general.addressNew', { address: addressOf(slug) })
          }
          control={
            <>
              <input
                id={`${id}-address`}
                className="ds-field"
                dir="ltr"
                autoComplete="off"
                autoCapitalize="none"
                spellCheck={false}
                aria-invalid={isRefused}
                aria-describedby={`${id}-check`}
                value={typed}
                onChange={(event) => setTyped(addressFrom(event.target.value))}
                onBlur={() => setTyped(slug)}
              />
              <AddressLine id={`${id}-check`} check={check} onTake={setTyped} />
            </>
          }
        />
      </Section>
      <div className="wss-buttons wss-save">
        <Button look="primary" type="submit" busy={busy === 'fields'} disabled={!hasChanges || isRefused}>
          {t('common.save')}
        </Button>
        <SavedCheck nonce={saved} label={t('wss.general.saved')} />
        <p className="ds-problem" role="alert">
          {problem}
        </p>
      </div>
    </form>
  );
}

/**
 * A suggestion goes into the field through `onTake` as it is, without passing through
 * `addressFrom`. The paragraph stays in place even when it is empty, because the input refers to
 * its id as its description.
 */
function AddressLine(props: { id: string; check: AddressState; onTake(address: string): void }): ReactNode {
  const { t } = useTranslation();
  const { state, reason, suggestions } = props.check;
  // Has only the states with a fixed text. The two refusals show the given reason, or the text for
  // a taken address if there is none, and idle shows nothing, so neither is looked up here.
  const texts = { checking: 'wss.general.checking', available: 'wss.general.available' };
  const isRefused = state === 'invalid' || state === 'unavailable';
  return (
    <div className="wss-address">
      <p id={props.id} className={isRefused ? 'ds-problem' : undefined} role="status">
        {isRefused ? (reason ?? t('wss.general.taken')) : state !== 'idle' && t(texts[state])}
      </p>
      {suggestions.map((address) => (
        <Chip key={address} small onClick={() => props.onTake(address)}>
          {address}
        </Chip>
      ))}
    </div>
  );
}

/**
 * Shared by the form and the plain facts, so both show the same picture in the same size. A new
 * picture appears when the workspace itself has changed, not while it is being sent.
 */
function Face({ workspace }: Pick<SettingsTabProps, 'workspace'>): ReactNode {
  const { name, avatarUrl } = workspace;
  const background = workspaceAvatarColor(workspace);
  return <WorkspaceAvatar name={name} avatarUrl={avatarUrl} background={background} size={48} radius={12} />;
}

/** "Café Nord!" becomes "cafe-nord-": more may follow. */
export function addressFrom(typed: string): string {
  // The order matters. Folding comes first, because a letter outside a-z would otherwise turn into
  // a hyphen. Each run of other characters becomes one hyphen, so a single one at the start is all
  // there is to remove: " a--b" gives "-a-b" and then "a-b". Cutting comes last and may leave a
  // hyphen at the end, which `Editor` takes off.
  return fold(foldLatinSpecials(typed))
    .replace(/[^a-z\d]+/g, '-')
    .replace(/^-/, '')
    .slice(0, ADDRESS_MAX);
}

/**
 * For display only: the scheme is removed, so the result is not a link that can be opened as it
 * stands.
 */
function addressOf(slug: string): string {
  return linkForOthers(`/app/${slug}`).replace(/^https?:\/\//, '');
}
