// Explainers as files of a workspace: a page, and its clips beside it. They are made of the samples that come with the app.
import { readFile } from 'node:fs/promises';
import { leafOf } from '#shared/files/drive-path.ts';
import { explainerPage, type PageSettings } from '#shared/motion/explainer/page-markup.ts';
import type { ExplainerScene, ExplainerScript } from '#shared/motion/explainer/script.ts';
import { durationOf, timelineOf } from '#shared/motion/explainer/timing.ts';
import type { ListedExplainer } from '#shared/service/explainers.ts';
import { itemsBelow } from '../../../desktop/main/workspace/items-below.ts';
import type { LocalStore } from '../../../desktop/main/workspace/local-store.ts';
import { recordIn, scriptOf } from '../../motion/explainer-record.ts';
import { readBeside } from '../../motion/file-beside.ts';
import type { Workspace } from '../../workspaces/sample-workspaces.ts';

/** What an explainer is made of. */
export interface Footage {
  script: ExplainerScript;
  read(file: string): Promise<Uint8Array>;
}

const SAMPLES = new URL('../../../desktop/app/public/showcase/', import.meta.url);
const ABOUT = [
  { id: 'heart-explainer', words: /heartbeat|pulse|rhythm/i },
  { id: 'heart', words: /heart|blood|body/i },
];

/** Nobody writes films here: the request chooses among the samples. */
export function footageFor(request: string): Promise<Footage> {
  return sampleFootage(ABOUT.find(({ words }) => words.test(request))?.id ?? 'jet-engine');
}

export async function sampleFootage(id: string): Promise<Footage> {
  const read = (file: string) => readFile(new URL(`${id}/${file}`, SAMPLES));
  const script = JSON.parse((await read('explainer.json')).toString()) as ExplainerScript;
  return { script, read };
}

/** An explainer that is there, to be made again. Null for a page that is none. */
export async function footageOf(workspace: Workspace, filePath: string): Promise<Footage | null> {
  const { store } = workspace;
  const rel = store.relOf(filePath);
  const data = recordIn(await store.read(rel).catch(() => ''));
  if (!data) return null;
  return { script: scriptOf(data), read: (file) => readBeside({ workspace, rel }, file) };
}

/** Answers the drive path of its page, in a folder of its own. */
export async function saveExplainer(
  { store }: Workspace,
  folderPath: string,
  { script, read }: Footage,
  settings: PageSettings,
): Promise<string> {
  const name = script.title.replace(/[/\\:*?"<>|]/g, ' ').trim() || 'Video';
  const files = new Set<string>();
  const beside = (file: string): string => {
    files.add(file);
    return `media/${leafOf(file)}`;
  };
  const scenes = script.scenes.map(
    ({ audio, film, ...scene }): ExplainerScene => ({
      ...scene,
      ...(audio && settings.narrated !== false ? { audio: beside(audio) } : {}),
      ...(film && {
        film: { ...film, src: beside(film.src), ...(film.poster && { poster: beside(film.poster) }) },
      }),
    }),
  );
  // What can't be had leaves no folder behind.
  const media = await Promise.all([...files].map(async (file) => [leafOf(file), await read(file)] as const));
  const folder = await store.createFolder(store.relOf(folderPath), name, {
    ensureUnique: true,
    uniqueStyle: 'paren',
  });
  await Promise.all(media.map(([file, bytes]) => store.write(`${folder}/media/${file}`, bytes)));
  const page = `${folder}/index.html`;
  await store.write(page, explainerPage({ ...script, scenes }, settings));
  return store.keyOf(page);
}

export async function listExplainers({ store }: Workspace): Promise<ListedExplainer[]> {
  const pages = (await itemsBelow(store, '')).filter(({ rel }) => /\.html?$/i.test(rel));
  pages.sort((one, other) => other.changedAt - one.changedAt);
  const read = await Promise.all(pages.map(({ rel }) => listedAt(store, rel)));
  return read.filter((explainer) => explainer !== null);
}

async function listedAt(store: LocalStore, rel: string): Promise<ListedExplainer | null> {
  const data = recordIn(await store.read(rel).catch(() => ''));
  if (!data) return null;
  return {
    filePath: store.keyOf(rel),
    title: data.title,
    seconds: Math.round(durationOf(timelineOf(scriptOf(data)))),
  };
}
