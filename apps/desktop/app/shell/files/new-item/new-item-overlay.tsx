// Asks what a new page or folder is called, where it goes and what it begins with. A plain folder has a smaller dialog.

import { Eye } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { isInside } from '#shared/files/drive-path.ts';
import { useAIPromptAutocomplete } from '../../../ai-partner/prompts/autocomplete.ts';
import { keepUnsentText, unsentText } from '../../../core/form/unsent-text.ts';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { Chip } from '../../../core/kit/controls/chip.tsx';
import {
  QuietDialog,
  QuietField,
  QuietGhost,
  QuietPrimary,
  quietInputClass,
} from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { fileNameFromTemplateName } from '../../../create/templates/make-from-template.ts';
import { PageFrame } from '../../../create/templates/page-preview.tsx';
import '../../../create/templates/template-gallery.css';
import {
  NewFolderDialog,
  type SubmitNewItem,
  settledScope,
} from '../../../drive/files/new-folder/new-folder-dialog.tsx';
import { type AccessScope, DEFAULT_NEW_SCOPE, ScopeRows } from '../../../drive/files/new-folder/scope-rows.tsx';
import { type CreatableFolder, destinationLabel, type FolderOption } from './item-destinations.ts';
import './new-item.css';
import { NO_PROMPT, ownWords, withCategory, withTemplate, withTyped } from './starter-prompt.ts';

/**
 * A request that was typed and not sent is offered when the dialog opens the next time. It isn't in the field by itself: whoever only
 * wants an empty page types a name and presses Enter.
 */
const REQUEST = 'new-item';

/**
 * `slug` is what gets submitted. `category` is both the filter value and the last part of the keys
 * for its label and its starter text, so a template without one shows only under "all".
 */
export interface ItemTemplate {
  slug: string;
  name: string;
  category?: string;
  thumbnailUrl?: string;
}

export interface NewItemOverlayProps {
  /** "folder" for a folder, anything else for a page. */
  type: string;
  /**
   * Chosen from the start. With it even a folder gets the full form, since the small dialog is for
   * a plain folder.
   */
  initialTemplate?: string;
  /** The workspace's slug alone for its root. */
  targetFolder: string;
  workspaceKind: string;
  workspaceRootLabel: string;
  workspaceSlug: string;
  availableFolderTree: readonly CreatableFolder[];
  parentAccessScope: AccessScope | null;
  folderOptions: readonly FolderOption[];
  initialName?: string;
  onClose(): void;
  onSubmit: SubmitNewItem;
  templates?: readonly ItemTemplate[];
  /** Vyr can fill the new item; without it no request is asked for. */
  vyr?: { suggestion?: string };
}

export function NewItemOverlay(props: NewItemOverlayProps): ReactNode {
  return props.type === 'folder' && !props.initialTemplate ? (
    <NewFolderDialog {...props} />
  ) : (
    <FullOverlay {...props} />
  );
}

/**
 * Holds the whole form. `prompt` keeps more than its text, so changes to it go through the helpers
 * `withTyped`, `withCategory` and `withTemplate`, which get the earlier value and return the next
 * one.
 */
function FullOverlay(props: NewItemOverlayProps): ReactNode {
  const { type, targetFolder, folderOptions, templates = [], vyr, onClose } = props;
  const { t } = useTranslation();
  const [name, setName] = useState(props.initialName ?? '');
  const asksVyr = vyr !== undefined;
  const [prompt, setPrompt] = useState(NO_PROMPT);
  // Read once, on opening. The effect below runs on opening too and writes the same text back, as
  // the prompt is still empty then, so merely looking at the dialog loses nothing.
  const [unsent, setUnsent] = useState(() => (asksVyr ? unsentText(REQUEST) : ''));
  useEffect(() => {
    // The person's own words replace the older request as soon as there are some. If they delete
    // them again, the older one is kept once more, unless they have already taken up the offer.
    if (asksVyr) keepUnsentText(REQUEST, ownWords(prompt) || unsent);
  }, [asksVyr, prompt, unsent]);
  const [template, setTemplate] = useState(props.initialTemplate);
  const [category, setCategory] = useState('all');
  const [folder, setFolder] = useState(targetFolder);
  const [scope, setScope] = useState(DEFAULT_NEW_SCOPE);
  const [isRunning, setRunning] = useState(false);
  const [isCreating, setCreating] = useState(false);
  /** The template that the person looks at before they take it. */
  const [previewed, setPreviewed] = useState<ItemTemplate | null>(null);
  const promptField = useRef<HTMLTextAreaElement>(null);
  // Works from the latest state and not from the one of this render. The autocomplete gets the
  // same function, so an accepted completion counts as typed text.
  const write = (text: string) => setPrompt((now) => withTyped(now, text));
  const { ghost, atEnd, accept } = useAIPromptAutocomplete('new-page', prompt.text, promptField, write);
  /** The name that the chosen template has brought. */
  const givenName = useRef('');
  // The form's id is needed because the Create button stands in the dialog's footer, outside the
  // form, and submits it through its `form` attribute.
  const [nameId, folderId, promptId, formId] = [useId(), useId(), useId(), useId()];

  const isFolder = type === 'folder';
  const rootLabel = props.workspaceRootLabel || t('overlay.myDriveRoot');
  // A scope found here wins over the one in the state, and the rows for choosing one stay hidden.
  const settled = settledScope(props.workspaceKind, props.parentAccessScope);
  // Templates without a category add nothing, and repeated ones count once: "travel", none,
  // "travel" gives "all" and "travel".
  const categories = ['all', ...new Set(templates.flatMap((item) => item.category ?? []))];
  const shown = templates.filter((item) => category === 'all' || item.category === category);

  // Pressing Enter in the name field gets here as well as the button, so the conditions are
  // checked again and a second press while the first is under way does nothing.
  const submit = async (): Promise<void> => {
    // A page lies in a folder or in a workspace.
    if (!name.trim() || !folder || isRunning || isCreating) return;
    // Spaces alone are no request: they become undefined, and the item is made without Vyr.
    const request = prompt.text.trim() || undefined;
    // The two flags differ in the button's label and in when they end. `isCreating` ends with the
    // call, while `isRunning` stays after an accepted request, so it can't be sent twice before
    // the dialog closes.
    if (request) setRunning(true);
    else setCreating(true);
    try {
      // Undefined tells the host to use the folder it asked for.
      const place = folder === targetFolder ? undefined : folder;
      // A page passes no scope; its host settles that later if it is needed. An answer other than
      // false counts as accepted, and then only the older request that was not taken up is kept
      // for the next time.
      const answer = await props.onSubmit(
        name.trim(),
        request,
        template,
        isFolder ? (settled ?? scope) : undefined,
        place,
      );
      // Vyr could not begin: the request is still here to be sent again.
      if (answer === false) setRunning(false);
      else keepUnsentText(REQUEST, unsent);
    } finally {
      setCreating(false);
    }
  };
  /** At once: later, the person may be writing the name. */
  const goToPrompt = (change: () => void): void => {
    // React has to render the new text before the next lines run. Otherwise the field would still
    // hold the old value, and the cursor would be put at the end of that.
    flushSync(change);
    const field = promptField.current;
    field?.focus();
    field?.setSelectionRange(field.value.length, field.value.length);
  };
  const starterOf = (about: string | undefined): string => {
    // A missing translation comes back as the key itself. It is compared below, so that a category
    // without a starter gives an empty text and the key never lands in the field.
    const key = `overlay.categoryPrompt.${about}`;
    const text = about && about !== 'all' ? t(key) : '';
    return text === key ? '' : text;
  };
  const chooseCategory = (next: string): void => {
    setCategory(next);
    // The helper may return the same object when there is nothing to change. Then neither the text
    // nor the focus moves, and the person can go on through the chips.
    const changed = withCategory(prompt, starterOf(next));
    if (changed !== prompt) goToPrompt(() => setPrompt(changed));
  };
  const chooseTemplate = (item: ItemTemplate, isFromPreview = false): void => {
    setTemplate(item.slug);
    // A name that the person has typed is theirs.
    if (!name.trim() || name === givenName.current) {
      // Remembered so that the next template may replace it. With an empty name, a first template
      // fills it in and a second one swaps it; once the person edits it, it no longer equals this
      // value and stays.
      givenName.current = fileNameFromTemplateName(item.name);
      setName(givenName.current);
    }
    const changed = withTemplate(prompt, item, starterOf(item.category));
    // The preview is still open over the form at this point, so the focus isn't sent to the field
    // beneath it.
    if (isFromPreview) setPrompt(changed);
    else if (changed !== prompt) goToPrompt(() => setPrompt(changed));
  };
  const onPromptKey = (event: KeyboardEvent<HTMLTextAreaElement>): void => {
    // Shift+Tab keeps its way back to the field before, and keys that belong to an input method's
    // composition are left to it.
    if (event.shiftKey || event.nativeEvent.isComposing) return;
    const takesGhost = event.key === 'Tab' || event.key === 'ArrowRight';
    // The key is held back only if a completion was really taken. Otherwise Tab still leaves the
    // field and the right arrow still moves the cursor.
    if (takesGhost && ghost && accept()) event.preventDefault();
    else if (event.key === 'Tab' && !prompt.text && vyr?.suggestion) {
      // In an empty field Tab writes the suggestion that the placeholder shows. After that there
      // is text, so the next Tab can move on.
      event.preventDefault();
      write(vyr.suggestion);
    }
  };

  return (
    <QuietDialog
      title={t(isFolder ? 'newFolder.title' : 'overlay.newPage')}
      subtitle={destinationLabel(
        folder,
        isInside(folder, props.workspaceSlug) ? rootLabel : t('drive.dest.shared'),
      )}
      testId="new-item"
      width={560}
      onClose={onClose}
      footer={
        <>
          <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary type="submit" form={formId} disabled={!name.trim() || isRunning || isCreating}>
            {t(isRunning ? 'overlay.running' : 'overlay.create')}
          </QuietPrimary>
        </>
      }
    >
      <form
        id={formId}
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          void submit();
        }}
      >
        <QuietField label={t('newFolder.name')} htmlFor={nameId}>
          <input
            id={nameId}
            className={quietInputClass}
            data-autofocus=""
            autoComplete="off"
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
        </QuietField>
        <QuietField label={t('newFolder.place')} htmlFor={folderId}>
          <select
            id={folderId}
            className={quietInputClass}
            value={folder}
            onChange={(event) => setFolder(event.target.value)}
          >
            {folderOptions.map(({ path, label }) => (
              <option key={path} value={path}>
                {label}
              </option>
            ))}
          </select>
        </QuietField>
        {vyr && (
          <QuietField label={t('overlay.prompt')} htmlFor={promptId}>
            <span className="ni-request">
              <span className={quietInputClass} aria-hidden="true">
                <span>{prompt.text}</span>
                {atEnd && ghost}
              </span>
              <textarea
                ref={promptField}
                id={promptId}
                className={quietInputClass}
                rows={3}
                placeholder={vyr.suggestion}
                data-takes-tab={(ghost && atEnd) || (vyr.suggestion && !prompt.text) ? '' : undefined}
                value={prompt.text}
                onChange={(event) => write(event.target.value)}
                onKeyDown={onPromptKey}
              />
            </span>
          </QuietField>
        )}
        {unsent && !prompt.text && (
          <div className="ni-chips">
            <Chip
              onClick={() =>
                goToPrompt(() => {
                  // Both changes are rendered together, so the text passes from the offer to the
                  // field without being dropped in between. The offer has to be emptied: `submit`
                  // stores `unsent` after a success, and the request just sent would be offered
                  // again.
                  write(unsent);
                  setUnsent('');
                })
              }
            >
              {t('overlay.lastRequest', { request: unsent })}
            </Chip>
          </div>
        )}
        {templates.length > 0 && (
          <>
            <div className="ni-chips">
              {categories.map((about) => (
                <Chip key={about} isChosen={about === category} onClick={() => chooseCategory(about)}>
                  {t(`overlay.category.${about}`, { defaultValue: about })}
                </Chip>
              ))}
            </div>
            <div className="ni-templates">
              {shown.map((item) => (
                <div key={item.slug}>
                  <button
                    type="button"
                    aria-pressed={item.slug === template}
                    onClick={() => chooseTemplate(item)}
                  >
                    {item.thumbnailUrl && <img src={item.thumbnailUrl} alt="" loading="lazy" />}
                    {item.name}
                  </button>
                  <IconButton
                    label={t('templatePicker.peek', { name: item.name })}
                    onClick={() => setPreviewed(item)}
                  >
                    <Eye size={16} aria-hidden="true" />
                  </IconButton>
                </div>
              ))}
            </div>
          </>
        )}
        {isFolder && !settled && !folder.includes('/') && (
          <ScopeRows value={scope} onChange={setScope} workspaceName={rootLabel} />
        )}
      </form>
      {previewed && (
        <TemplatePreview
          template={previewed}
          onClose={() => setPreviewed(null)}
          onUse={() => {
            // Takes the template over first and closes the preview after it. Cancelling the
            // preview only closes it, and the form keeps its earlier choice.
            chooseTemplate(previewed, true);
            setPreviewed(null);
          }}
        />
      )}
    </QuietDialog>
  );
}

/**
 * Changes nothing in the form by itself; it reports through its two callbacks. The button to use
 * the template has the autofocus mark, so that Enter can take it at once.
 */
function TemplatePreview(props: { template: ItemTemplate; onUse(): void; onClose(): void }): ReactNode {
  const { template, onUse, onClose } = props;
  const { t } = useTranslation();
  return (
    <QuietDialog
      title={template.name}
      testId="template-preview"
      width={760}
      onClose={onClose}
      footer={
        <>
          <QuietGhost onClick={onClose}>{t('common.cancel')}</QuietGhost>
          <QuietPrimary data-autofocus="" onClick={onUse}>
            {t('overlay.useTemplate')}
          </QuietPrimary>
        </>
      }
    >
      <div className="ni-preview">
        <PageFrame template={{ description: '', tags: [], ...template }} scrolls />
      </div>
    </QuietDialog>
  );
}
