// Makes a new blank document or deck in a folder and opens it.

import { useMemo, useRef } from 'react';
import { pickStarterDocCover } from '#shared/documents/cover.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { getAuthToken } from '../../core/session/auth-token.ts';
import type { Translate } from '../../core/words/translate.ts';
import { createNamedFile, type PlacePage, untitledLabel } from '../../drive/files/new-file.ts';
import { blankDocHtml } from './blank-pages.ts';
import { starterDeckHtml } from './starter-deck.ts';

/** What the host fills in before `create` is called. */
export interface BlankCreateHost {
  t: Translate;
  locale: string;
  placePage: PlacePage;
  openFile(path: string): void;
  /** Asks the editor to offer design templates for a new file. */
  offerTemplates?(path: string): void;
}

export interface BlankCreate {
  /** "deck" for a deck, anything else for a document. Answers the new file's path, or null. */
  create(
    kind: string,
    folder: string | null | undefined,
    options?: { templates?: boolean },
  ): Promise<string | null>;
  host: { current: BlankCreateHost | null };
}

const log = createLogger('blank-create');

export function useBlankCreate(): BlankCreate {
  const host = useRef<BlankCreateHost | null>(null);
  return useMemo(() => ({ host, create: oneAtATime(() => host.current) }), []);
}

/** While one file is being made, further calls answer null. */
export function oneAtATime(hostNow: () => BlankCreateHost | null): BlankCreate['create'] {
  let isBusy = false;
  return async (kind, folder, options = {}) => {
    const host = hostNow();
    if (!host || isBusy || !folder) return null;
    isBusy = true;
    try {
      return await makeFile(host, kind, folder, options);
    } catch (error) {
      log.error('[blank-create] could not make the file', String(error).slice(0, 120));
      showToast(host.t('genStream.blankDeck.failed'), { kind: 'error', code: 'create_failed' });
      return null;
    } finally {
      isBusy = false;
    }
  };
}

async function makeFile(
  host: BlankCreateHost,
  kind: string,
  target: string,
  options: { templates?: boolean },
): Promise<string> {
  const { t, locale } = host;
  const name = untitledLabel(t, kind);
  const path = await host.placePage(target, name, async (folder, fileName) => {
    const content =
      kind === 'deck'
        ? await starterDeckHtml(name, locale, getAuthToken(), { cover: false })
        : blankDocHtml(name, { t, locale }, { cover: pickStarterDocCover() });
    // Made with what it holds: no empty page stays behind.
    const file = await createNamedFile(folder, fileName, { content });
    if (!file.success || !file.path) throw new Error(file.error ?? 'the file could not be made');
    if (log.isEnabled('debug')) log.debug('[blank-create] made', { kind, numbered: Boolean(file.renamedFrom) });
    return file.path;
  });
  if (options.templates) host.offerTemplates?.(path);
  host.openFile(path);
  return path;
}
