// What the staff see of the machines that run the service.

/** How one of the services that this one needs has answered. */
export interface ServiceCheck {
  name: string;
  subtitle?: string;
  ok: boolean;
  latencyMs?: number;
  error?: string;
}

export interface Deployment {
  version: string;
  environment: string;
  region: string;
  node: string;
  /** When this version was put there. */
  deployedAt: string;
  /** When the process began. */
  startedAt: string;
  uptimeMs: number;
  services: ServiceCheck[];
}

/** What was measured at a time, by name. What couldn't be measured is missing. */
export interface UtilizationSample {
  sampledAt: string;
  values: Readonly<Record<string, number>>;
}

interface Target {
  ok: boolean;
  name: string;
  subtitle?: string;
  /** Why it can't be reached. */
  error?: string;
  /** The newest comes last. */
  history: UtilizationSample[];
}

export interface DbInstance {
  instanceClass?: string;
  multiAz?: boolean;
  allocatedStorageGb?: number;
}

export interface Compute {
  instanceType?: string;
  capacityProvider?: string;
  provider?: string;
}

export interface Utilization {
  database: Target & { instance: DbInstance };
  compute: Target & { instance: Compute };
  redis: Target & { tier?: string };
}

export const LOG_LEVELS = ['error', 'warn', 'info', 'debug'] as const;
export type LogLineLevel = (typeof LOG_LEVELS)[number];

export interface LogLine {
  id: string;
  ts: string;
  level: LogLineLevel;
  msg: string;
}

export interface ServerLog {
  /** The newest first. */
  lines: LogLine[];
  /** With those that are too many to be sent. */
  total: number;
}

export interface InferenceStatus {
  /** It is switched on for the service. */
  enabled: boolean;
  state: string;
  mode: string;
  /** Of a server on a developer's own machine. */
  devUrl?: string;
  serving?: boolean;
  /** Calls go to the vendors, also while the server could answer them. */
  forceCold: boolean;
  model: string;
  instanceId: string;
  instanceType: string;
  /** Missing while it doesn't run. */
  uptimeSec?: number;
}

export interface InferenceAnswer {
  ok?: boolean;
  message?: string;
  error?: string;
}

export interface InferenceTest {
  ok: boolean;
  error?: string;
  model?: string;
  reply?: string;
  ms?: number;
}
