// Looks through what is about to go on the web: whether the service sees a reason against it, which files go out, and what
// the page still holds that was meant to be replaced.
import { useEffect, useState } from 'react';
import { isHtmlName, isMainPageName } from '#shared/files/drive-path.ts';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import type { PublishedFile, PublishValidation } from '#shared/service/publishing.ts';
import { ask } from '../../core/service/ask.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { collectsAnswers, type PublishedKind } from '../give-to-class.ts';
import { findLeftoverText, type LeftoverFinding } from './leftover-text.ts';
import { type PublishPlace, pathOf, readFiles, validate } from './requests.ts';

export interface PublishCheck {
  validation: PublishValidation | null;
  /** Of a folder. */
  files: readonly PublishedFile[];
  leftovers: readonly LeftoverFinding[];
  /** Of the page that is published alone, also when it is all that its folder holds. */
  kind: PublishedKind | null;
  /** Its drive path; for a folder, that of the page which people see first. */
  page: string | null;
}

const NOTHING_KNOWN: PublishCheck = { validation: null, files: [], leftovers: [], kind: null, page: null };

/** It looks again with another `round`. What an earlier look has found stays until the next one knows better. */
export function usePublishCheck(
  place: PublishPlace,
  fromFile: string | undefined,
  round: number,
): PublishCheck {
  const [check, setCheck] = useState(NOTHING_KNOWN);
  const key = `${place.workspaceId}|${pathOf(place)}`;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the place.
  useEffect(() => {
    const looking = new AbortController();
    const { signal } = looking;
    const learn = (news: Partial<PublishCheck>) => {
      if (!signal.aborted) setCheck((known) => ({ ...known, ...news }));
    };
    look(place, fromFile, signal, learn).catch(() => {});
    return () => looking.abort();
  }, [key, fromFile, round]);
  return check;
}

async function look(
  place: PublishPlace,
  fromFile: string | undefined,
  signal: AbortSignal,
  learn: (news: Partial<PublishCheck>) => void,
): Promise<void> {
  try {
    learn({ validation: await validate(place, signal) });
  } catch (error) {
    // A refusal says nothing of the files. Without any answer, there will be none about them either.
    if (!statusOf(error)) return;
  }
  let page = place.file;
  let isAlone = true;
  if (place.file === null) {
    const files = await readFiles(place, signal);
    learn({ files });
    const pages = files.map(({ path }) => path).filter(isHtmlName);
    page = fromFile ?? pages.find(isMainPageName) ?? pages[0] ?? null;
    isAlone = pages.length === 1;
  }
  if (page === null || !isHtmlName(page)) return;
  const path = `${place.folderPath}/${page}`;
  const file = await ask('GET /files/*', { rest: path }, { silent: true, signal });
  const html = typeof file?.content === 'string' ? file.content : '';
  learn({ page: path, leftovers: findLeftoverText(html), kind: isAlone ? kindOf(html) : null });
}

function kindOf(html: string): PublishedKind {
  if (pageKindOfHtml(html) === 'slides') return 'deck';
  return collectsAnswers(html) ? 'form' : 'page';
}
