/** From when on the command center worries. Shares are of all tries, from 0 to 1. */
export const THRESHOLDS = {
  ISSUE_GROUPS_LIMIT: 8,
  ISSUE_GROUPS_POLL_MS: 5000,
  OVERVIEW_POLL_MS: 8000,

  SAVE_FAIL_WARN: 0.01,
  SAVE_FAIL_ALERT: 0.05,
  SAVE_MIN_VOLUME: 20,
  SUBMIT_FAIL_WARN: 0.02,
  SUBMIT_FAIL_ALERT: 0.1,
  SUBMIT_MIN_VOLUME: 10,
  AUTH_FAIL_WARN: 0.2,
  AUTH_FAIL_ALERT: 0.5,
  AUTH_MIN_VOLUME: 10,
  /** Answers with status 429 in 15 minutes. */
  RATE_429_WARN: 20,
  RATE_429_ALERT: 100,

  /** Failed generations in 15 minutes. */
  GEN_FAILED_SPIKE: 5,
  GEN_STALE: 2,
  /** In per cent. */
  PG_CONN_WARN: 80,
  /** So many evaluations in a row find an alert before it shows. */
  ALERT_CONSECUTIVE: 2,
} as const;
