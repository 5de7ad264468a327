// How the service is, and what it would serve now.
export interface HealthRoutes {
  'GET /health': { answer: Health };
}

export interface Health {
  /** The build of the web app; absent where none is served. */
  version?: string;
  tiravel: { phones: { ios: PhoneRelease; android: PhoneRelease } };
}

/** The newest program of a phone's store. */
export interface PhoneRelease {
  latest: string;
  storeUrl: string;
}
