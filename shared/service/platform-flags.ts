// What the service has switched on for whoever asks. A switch that it doesn't name has the meaning that its reader gives it.

export interface PlatformFlags {
  createSheet?: boolean;
  deckShell?: boolean;
  docShell?: boolean;
  chat?: boolean;
  chatBuilds?: boolean;
  chatGuests?: boolean;
  /** The chat answers what a visitor asks for in the public feed. */
  feedRun?: boolean;
  /** Nobody is made a guest: they sign up first. */
  accountFirst?: boolean;
  slidesVideo?: boolean;
  motionExplainers?: boolean;
  teammate?: boolean;
  pageChangeBarVariant?: string | null;
  intakeConfirmVariant?: string | null;
  intakeAutoBuildVariant?: string | null;
  genWaitGame?: boolean;
  genWaitGameExperiment?: boolean;
  genWaitGameVariant?: string | null;
}

export interface FlagRoutes {
  /** For the person. */
  'GET /platform-flags/client': { answer: PlatformFlags };
  /** What everybody may know. */
  'GET /platform-flags/public': { answer: PlatformFlags };
}
