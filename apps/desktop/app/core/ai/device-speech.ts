// Whether somebody can write down what a person says: the speech engine of this computer, or else the browser.
import { useEffect } from 'react';
import type { DeviceAiStatus } from '#shared/device-ai/device-states.ts';
import { isElectronRuntime, shellCapabilities } from '../host/host.ts';
import { createLogger } from '../log/logger.ts';
import { createStore, useStore } from '../store.ts';

/** "fits": this computer could, once its speech model is installed. */
export type DeviceSpeech = 'none' | 'fits' | 'ready';

const log = createLogger('dictation');
const speech = createStore<DeviceSpeech>('none');

/** Follows the engine as long as the screen is there. */
export function useDeviceSpeech(): DeviceSpeech {
  useEffect(() => {
    const bridge = deviceBridge();
    if (!bridge) return;
    let isOver = false;
    const read = (status: DeviceAiStatus) => {
      if (!isOver) speech.set(status.speech === 'ready' || status.speech === 'fits' ? status.speech : 'none');
    };
    const end = bridge.onStatus(read);
    bridge.status().then(read, (error) => log.warn('device status failed', String(error).slice(0, 120)));
    return () => {
      isOver = true;
      end();
    };
  }, []);
  return useStore(speech);
}

/** In the desktop program, the browser's recognition has no service behind it. */
export function inDesktopApp(): boolean {
  return isElectronRuntime() || deviceBridge() !== null;
}

export function canHearSpeech(): boolean {
  return speech.get() !== 'none' || (!inDesktopApp() && browserRecognizer() !== null);
}

/** What the browser brings along, under its standard name or its older one. */
export function browserRecognizer(): (new () => SpeechRecognizer) | null {
  const { SpeechRecognition, webkitSpeechRecognition } = globalThis as Record<string, unknown>;
  return ((SpeechRecognition ?? webkitSpeechRecognition) as new () => SpeechRecognizer) ?? null;
}

/** What is used of the browser's interface; the device's recogniser has the same. */
export interface SpeechRecognizer {
  lang: string;
  continuous: boolean;
  interimResults: boolean;
  onresult: ((event: SpeechHeard) => void) | null;
  onerror: ((event: { error: string }) => void) | null;
  onend: (() => void) | null;
  start(): void;
  /** What was said until now is still told. */
  stop(): void;
  abort(): void;
}

export interface SpeechHeard {
  /** The first result that is new. */
  resultIndex: number;
  results: ArrayLike<ArrayLike<{ transcript: string }> & { isFinal: boolean }>;
}

function deviceBridge() {
  try {
    return shellCapabilities()?.aiDevice ?? null;
  } catch {
    return null;
  }
}
