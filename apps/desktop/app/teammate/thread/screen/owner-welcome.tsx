// Whoever shares no folder yet is shown those that make sense: each is a press away.
import { Folder } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { FolderSuggestion } from '#shared/teammate/records/folder-rule.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Chip } from '../../../core/kit/controls/chip.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import './owner-welcome.css';

type WelcomeEnv = Pick<ThreadEnv, 'host' | 'tm' | 'say'>;

/** Nothing is drawn where this device shares no folders, shares some already, or has none to suggest. */
export function OwnerWelcome({ host, tm, say }: WelcomeEnv): ReactNode {
  const { t } = useTranslation();
  const { workspaceId, folders } = tm.state;
  // Suggestions are asked for only while nothing is shared. What was found stays in the state
  // afterwards, so the return below looks at the folders again.
  const suggested = useSuggestions(host, folders.length === 0);
  const [picked, setPicked] = useState<ReadonlySet<string>>(new Set());
  const [isBusy, setBusy] = useState(false);
  if (!suggested.length || folders.length > 0) return null;

  function toggle(path: string): void {
    // A new set is made because React tells a change by identity. `delete` says whether the path
    // was there, so a single call both removes it and decides whether to add it.
    setPicked((before) => {
      const next = new Set(before);
      if (!next.delete(path)) next.add(path);
      return next;
    });
  }

  async function share(): Promise<void> {
    if (isBusy) return;
    setBusy(true);
    // Only what failed stays picked: of /a, /b and /c with /b failing, the next press tries /b
    // alone. Once the model's state has a folder, the whole section goes.
    const missed = await shareFolders({ host, workspaceId }, [...picked]);
    setBusy(false);
    setPicked(new Set(missed));
    if (missed.length) say(t('teammate.try.suggest.failed'));
  }

  return (
    <section className="tt-welcome" data-testid="teammate-welcome">
      <h2>{t('teammate.thread.welcome.title')}</h2>
      <p>{t('teammate.thread.welcome.line')}</p>
      <div className="tt-welcome-folders">
        {suggested.map((folder) => (
          <Chip key={folder.path} isChosen={picked.has(folder.path)} onClick={() => toggle(folder.path)}>
            <Folder size={16} aria-hidden="true" />
            <FolderWords {...folder} />
          </Chip>
        ))}
      </div>
      <Button look="primary" disabled={!picked.size} busy={isBusy} onClick={share}>
        {t('teammate.thread.welcome.share')}
      </Button>
    </section>
  );
}

/** Those that couldn't be shared; one that fails holds up no other. */
export async function shareFolders(
  { host, workspaceId }: Pick<WelcomeEnv, 'host'> & { workspaceId: string | null },
  paths: readonly string[],
): Promise<string[]> {
  const missed: string[] = [];
  // One after another, with the error caught inside the loop, so the paths after a failure still
  // get their turn.
  for (const path of paths) {
    try {
      // The method may be absent on a host, but useSuggestions finds nothing there, so the section
      // with its button isn't drawn. Other callers must check for it themselves.
      await host.shareSuggestedFolder!(path, workspaceId ? { workspaceIds: [workspaceId] } : undefined);
    } catch (error) {
      log.warn('[teammate-suggest] share failed', { code: errCode(error) });
      missed.push(path);
    }
  }
  return missed;
}

/**
 * A folder in a known place shows its own name in bold, then the place. Any other place shows the
 * words for 'other' in bold, then those for documents. Without a place there is only the name.
 */
function FolderWords({ name, place }: FolderSuggestion): ReactNode {
  const { t } = useTranslation();
  if (!place) return <bdi>{name}</bdi>;
  const words = t(`teammate.thread.welcome.place.${placeKey(place)}`);
  const isInPlace = place === 'documents' || place === 'desktop';
  return (
    <>
      <bdi>
        <strong>{isInPlace ? name : words}</strong>
      </bdi>{' '}
      {isInPlace ? words : t('teammate.thread.welcome.place.documents')}
    </>
  );
}

/**
 * Only the listed places become part of a translation key; an unknown one falls back to 'other'.
 */
function placeKey(place: string): string {
  return PLACES.includes(place) ? place : 'other';
}

const PLACES: readonly string[] = ['documents', 'desktop'];

/**
 * Empty until the host has answered, and also when it fails or can't share folders.
 */
function useSuggestions(host: ThreadEnv['host'], isWanted: boolean): readonly FolderSuggestion[] {
  const [found, setFound] = useState<readonly FolderSuggestion[]>([]);
  useEffect(() => {
    if (!isWanted || !host.caps.shareFolders || !host.shareSuggestedFolder) return;
    // An answer that comes after the component has gone, or after the host has changed, is
    // dropped.
    let isShown = true;
    // On a host without suggestFolders the optional call skips the `then` as well, and the list
    // stays empty.
    host.suggestFolders?.().then(
      (folders) => isShown && setFound(folders),
      (error) => log.warn('[teammate-suggest] not read', { code: errCode(error) }),
    );
    return () => {
      isShown = false;
    };
  }, [host, isWanted]);
  return found;
}

const log = createLogger('teammate');
