// Who writes down what is said: this computer's own engine, or else the browser.
import {
  browserRecognizer,
  type DeviceSpeech,
  inDesktopApp,
  type SpeechRecognizer,
} from '../../../core/ai/device-speech.ts';
import { DeviceRecognizer } from './device-recognizer.ts';

/** Null: dictation is not available here. */
export function recognizerClass(speech: DeviceSpeech): (new () => SpeechRecognizer) | null {
  if (speech !== 'none') return DeviceRecognizer;
  return inDesktopApp() ? null : browserRecognizer();
}
