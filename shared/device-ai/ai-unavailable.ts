export type AiUnavailableReason = 'private' | 'offline';

const TOLD = {
  private: { message: 'Not available in Private AI Mode', key: 'toolDialogs.ai.notAvailablePrivateMode' },
  offline: { message: 'Not available offline', key: 'toolDialogs.ai.notAvailableOffline' },
};

/** Thrown when an AI call can run neither at the service nor on this computer. */
export class AiUnavailableError extends Error {
  override name = 'AiUnavailableError';
  readonly code = 'AI_PRIVATE_UNAVAILABLE';
  readonly reason: AiUnavailableReason;
  /** What windows show. */
  readonly i18nKey: string;

  constructor(reason: AiUnavailableReason = 'private') {
    super(TOLD[reason].message);
    this.reason = reason;
    this.i18nKey = TOLD[reason].key;
  }
}
