// What a tip and its scene know each other by.

export type TipKey =
  'together' | 'video-edit' | 'ai-edit' | 'invite' | 'explainer' | 'chat' | 'images' | 'spot-edit';

/** A scene takes its words and its language from `useTranslation`. */
export interface TipSceneProps {
  playing: boolean;
  reduced: boolean;
  /** Another value starts the scene over. */
  replay: unknown;
  /** Hears whether the scene has finished its passes. */
  onDone(done: boolean): void;
}
