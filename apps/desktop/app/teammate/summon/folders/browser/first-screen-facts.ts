// What the first screen of somebody's own browser goes by, and what stands below its list of threads.
import { useMemo } from 'react';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { useStore } from '../../../../core/store.ts';
import { type DesktopOs, desktopOs } from './browser-names.ts';
import { readBrowserFacts } from './facts.ts';
import { type FirstScreenMemory, firstScreenVersion, read } from './first-screen.ts';

export interface FirstScreenFacts extends Pick<FirstScreenMemory, 'gotApp' | 'choseBrowser' | 'story'> {
  /** Of this computer; null elsewhere than in the person's own browser. */
  os: DesktopOs | null;
  searchesHere: boolean;
  /** The person has a computer that takes part. */
  hasComputer: boolean;
  folders: number;
  asks: number;
}

export function useFirstScreenFacts(
  isOwnClient: boolean,
  searchesHere: boolean,
  people: readonly TeammatePerson[],
  folders: number,
  asks: number,
): FirstScreenFacts {
  const version = useStore(firstScreenVersion);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each version is another memory.
  const { gotApp, choseBrowser, story } = useMemo(read, [version]);
  const os = useMemo(thisDesktopOs, []);
  const hasComputer = hasOwnComputer(people);
  return { os: isOwnClient ? os : null, searchesHere, hasComputer, folders, asks, gotApp, choseBrowser, story };
}

export function thisDesktopOs(): DesktopOs | null {
  const { ua, platform, maxTouchPoints } = readBrowserFacts();
  return desktopOs(ua, platform, maxTouchPoints);
}

function hasOwnComputer(people: readonly TeammatePerson[]): boolean {
  return people.some(
    ({ isMe, devices }) => isMe && devices.some(({ kind, platform }) => kind === 'agent' && platform !== 'web'),
  );
}
