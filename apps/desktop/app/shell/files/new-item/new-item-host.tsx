// The dialog for a new item over the folders of the active workspace. It makes what the person chose.
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { tidyPath } from '#shared/files/drive-path.ts';
import { inPrivateMode } from '../../../core/ai/ai-routing.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import type { OverlayProps } from '../../../core/overlays/known-screens.ts';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { translateStandalone } from '../../../core/words/translate.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../../core/workspace/workspace-name.ts';
import { loadTemplates } from '../../../create/templates/catalogue.ts';
import { BLANK_TEMPLATE } from '../../../create/templates/ranking.ts';
import type { SubmitNewItem } from '../../../drive/files/new-folder/new-folder-dialog.tsx';
import { withoutPageFolders } from '../../../drive/model/page-folder.ts';
import { askScope } from '../../creating/ask-scope.ts';
import { offersAiCreate } from '../../creating/drive-create.ts';
import { createFromTemplate, fillTemplate } from '../../creating/templates-screen.tsx';
import { handleCreateFolder } from '../create-folder.ts';
import { createEmptyPage } from '../new-page.ts';
import { accessibleFolders } from '../tree/accessible-folders.ts';
import { folderTree, loadFolderTree } from '../tree/folder-tree.ts';
import type { NewItemRequest } from './ask-for-new-item.ts';
import { availableFolderTree, folderOptions, parentAccessScope } from './item-destinations.ts';
import { type ItemTemplate, NewItemOverlay } from './new-item-overlay.tsx';
import { topicOf } from './starter-prompt.ts';

/**
 * Gathers what the dialog shows from the stores and does the making itself in `make`. The dialog
 * learns only a boolean from it: true once the item is made or its writing has begun, false when
 * the person should be able to try again.
 */
export function NewItemHost({ about: request, onClose }: OverlayProps<NewItemRequest>): ReactNode {
  const words = useTranslation();
  const workspace = useStore(activeWorkspace);
  const { folders } = useStore(folderTree);
  const { flat } = accessibleFolders();
  // Pages have folders of their own, which are taken out here so that neither the list nor the
  // tree of destinations offers them.
  const places = useMemo(() => withoutPageFolders(folders), [folders]);
  const slug = workspace?.slug ?? '';
  const label = useShownWorkspaceName(workspace?.name ?? slug);
  // Runs again when the active workspace changes, and loads only if the folders in the store were
  // loaded for another one.
  useEffect(() => {
    // A page that was opened by its address may come before any list of folders.
    if (folderTree.get().driveFoldersLoadedWs !== workspace?.id) void loadFolderTree();
  }, [workspace?.id]);

  const templates = useTemplates(request.type !== 'folder', words.locale);

  const make: SubmitNewItem = async (name, prompt, template, scope, chosen) => {
    // `chosen` is undefined while the person keeps the place they were asked for, so the request's
    // own folder counts then. If that is empty after tidying, the item goes to the root of the
    // workspace.
    const folder = tidyPath(chosen ?? request.targetFolder) || slug;
    // A scope goes along only at the root of a workspace: "ada" passes it on, while "ada/trips"
    // has a slash and gets an empty object.
    const access = folder.includes('/') ? {} : { accessScope: scope };
    // The order of the cases matters. A folder without a prompt is plainly made, even if a
    // template is set; a template comes before a bare prompt, because it takes the prompt along;
    // an empty page is what remains.
    const made = await (request.type === 'folder' && !prompt
      ? handleCreateFolder(folder, name, access)
      : template
        ? makeAfter(template, folder, name, offersAiCreate() ? prompt : undefined)
        : prompt
          ? haveWritten(folder, name, prompt, access)
          : createEmptyPage(folder, name, words));
    // Without a result the dialog stays open with everything that was typed in it.
    if (made) onClose();
    return Boolean(made);
  };
  /** What the dialog wrote of the template's own name is no request. */
  const makeAfter = async (template: string, folder: string, name: string, prompt = '') => {
    // The page has to exist before it can be filled, since `fillTemplate` needs its path. Without
    // a path nothing is filled, and `make` reports false.
    const path = await createFromTemplate(folder, template, name, words);
    const own = templates.find(({ slug }) => slug === template)?.name ?? '';
    if (path && prompt && prompt !== topicOf(own)) fillTemplate(template, path, prompt, words);
    return path;
  };
  return (
    <NewItemOverlay
      {...request}
      workspaceKind={workspace?.kind ?? 'PERSONAL'}
      workspaceRootLabel={label}
      workspaceSlug={slug}
      availableFolderTree={availableFolderTree(places, flat)}
      folderOptions={folderOptions(workspace && { slug, label }, places, request.targetFolder)}
      parentAccessScope={parentAccessScope(request.targetFolder, flat)}
      templates={templates}
      vyr={offersAiCreate() ? { suggestion: words.t('overlay.promptSuggestion') } : undefined}
      onClose={onClose}
      onSubmit={make}
    />
  );
}

/** Empty until they are there. The empty page is what one gets without choosing any. */
function useTemplates(isWanted: boolean, locale: string): readonly ItemTemplate[] {
  // A failed or empty answer leaves the earlier list standing, because only a truthy one is set.
  const [templates, setTemplates] = useState<readonly ItemTemplate[]>([]);
  useEffect(() => {
    if (!isWanted) return;
    const closed = new AbortController();
    void loadTemplates(locale, closed.signal).then(
      (found) => found && setTemplates(found.filter(({ slug }) => slug !== BLANK_TEMPLATE)),
    );
    // A new locale or the closing of the dialog aborts the load that is still under way.
    return () => closed.abort();
  }, [isWanted, locale]);
  return templates;
}

/** The page gets a folder of its name, and Vyr begins to write it there. True once that has begun. */
async function haveWritten(
  parent: string,
  name: string,
  prompt: string,
  access: { accessScope?: string },
): Promise<boolean> {
  // Loaded only when something is to be written, so opening the dialog doesn't pull this module
  // in.
  const { isRequestRefused, sendRequest } = await import('../../creating/panel/send-request.ts');
  // Asked before anything is made. False keeps the dialog open, with the request still in its
  // field.
  if (isRequestRefused({ folderPath: parent })) return false;
  if (inPrivateMode()) {
    // There, whatever is made finds its own place once its words are there.
    void sendRequest({ folderPath: parent, title: name }, prompt);
    return true;
  }
  // Whoever leaves the questions before it leaves no empty folder behind.
  const makeFolder = async (): Promise<string | null> => {
    // A page comes without a scope from the dialog, so `askScope` is asked for it here. Null ends
    // it before any folder is made.
    const accessScope = access.accessScope ?? (await askScope(parent));
    if (accessScope === null) return null;
    const made = await handleCreateFolder(parent, name, { accessScope, quiet: true });
    if (!made)
      showToast(translateStandalone('genStream.blankDeck.failed'), { kind: 'error', code: 'create_failed' });
    return made;
  };
  // `makeFolder` is handed over and not called here. The dialog therefore closes before the folder
  // exists, and a failure to make it shows as a toast.
  void sendRequest({ folderPath: parent, makeFolder }, prompt);
  return true;
}
