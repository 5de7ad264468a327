// How the teammate's screens look, and what stands around them: as the system does, light or dark. The program around the
// page keeps it where it can; in a browser it lies on this device, and every tab follows.
import { useLayoutEffect } from 'react';
import type { AppearanceBridge } from '#shared/shell/summon-bridge.ts';
import { deviceStorage } from '../../../core/host/device-storage.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { createStore, type Readable, useStore } from '../../../core/store.ts';
import { beginAppearanceFade } from './appearance-fade.ts';

export const APPEARANCES = ['system', 'light', 'dark'] as const;

export type Appearance = (typeof APPEARANCES)[number];

export interface AppearanceStore {
  current: Readable<Appearance>;
  /** Follows what is chosen elsewhere, from the first call on. */
  wire(): void;
  /** Shows it at once. Fails when it couldn't be kept: then the one from before is shown again. */
  setAppearance(value: Appearance): Promise<void>;
}

export const APPEARANCE_STORAGE_KEY = 'lx.teammateAppearance.v1';
const DEFAULT_APPEARANCE: Appearance = 'system';

export function parseAppearance(value: unknown): Appearance | null {
  return APPEARANCES.find((one) => one === value) ?? null;
}

export function createAppearance(bridge: AppearanceBridge | undefined): AppearanceStore {
  const current = createStore<Appearance>(bridge ? DEFAULT_APPEARANCE : readLocal());
  let isWired = false;
  /** Counts the choices: only the newest may be taken back. */
  let choice = 0;
  /** What the program around the page has: a choice that fails goes back to it. */
  let saved = current.get();

  const emit = (value: Appearance, isChange: boolean): void => {
    if (isChange && value !== current.get()) beginAppearanceFade();
    current.set(value);
  };

  function followBridge({ get, onChange }: AppearanceBridge): void {
    const before = choice;
    get().then(
      (value) => {
        saved = parseAppearance(value) ?? DEFAULT_APPEARANCE;
        if (choice === before) emit(saved, false);
      },
      (error) => log.warn('[appearance] read failed', { name: nameOf(error) }),
    );
    onChange((value) => {
      saved = parseAppearance(value) ?? DEFAULT_APPEARANCE;
      emit(saved, true);
    });
  }

  function followTabs(): void {
    try {
      window.addEventListener('storage', ({ key }) => {
        // Without a key, everything was cleared.
        if (key === APPEARANCE_STORAGE_KEY || key === null) emit(readLocal(), true);
      });
    } catch (error) {
      log.warn('[appearance] cross-tab sync off', { name: nameOf(error) });
    }
  }

  return {
    current,
    wire() {
      if (isWired) return;
      isWired = true;
      if (bridge) followBridge(bridge);
      else followTabs();
    },
    async setAppearance(value) {
      const turn = ++choice;
      emit(value, true);
      try {
        if (!bridge) return writeLocal(value);
        saved = parseAppearance(await bridge.set(value)) ?? value;
        if (turn === choice) emit(saved, true);
      } catch (error) {
        log.warn('[appearance] save failed', { name: nameOf(error) });
        if (turn === choice) emit(bridge ? saved : readLocal(), true);
        throw error;
      }
    },
  };
}

let ofPage: AppearanceStore | undefined;

export function appearance(): AppearanceStore {
  ofPage ??= createAppearance(window.lxTeammateSummon?.appearance);
  return ofPage;
}

export function useAppearance(): Appearance {
  const { current, wire } = appearance();
  wire();
  return useStore(current);
}

/**
 * For the attribute `data-theme` of the teammate's root. Absent where the system decides. The whole window follows it as long
 * as that root stands: the bar above it, and messages over it.
 */
export function useTheme(): 'light' | 'dark' | undefined {
  const look = useAppearance();
  const theme = look === 'system' ? undefined : look;
  useLayoutEffect(() => {
    if (!theme) return;
    const { dataset } = document.documentElement;
    dataset.theme = theme;
    return () => {
      delete dataset.theme;
    };
  }, [theme]);
  return theme;
}

function readLocal(): Appearance {
  try {
    return parseAppearance(deviceStorage()?.getItem(APPEARANCE_STORAGE_KEY)) ?? DEFAULT_APPEARANCE;
  } catch {
    return DEFAULT_APPEARANCE;
  }
}

function writeLocal(value: Appearance): void {
  deviceStorage()?.setItem(APPEARANCE_STORAGE_KEY, value);
}

function nameOf(error: unknown): string {
  return (error as Error | null)?.name ?? 'error';
}

const log = createLogger('teammate');
