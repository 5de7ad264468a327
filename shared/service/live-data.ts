// The service's sources of live data: what a page's box of live data can show.

export interface LiveDataSources {
  sources: LiveDataSource[];
}

export interface LiveDataSource {
  id: string;
  name: string;
  description: string;
  parameters: LiveDataParameter[];
}

export interface LiveDataParameter {
  name: string;
  label: string;
  isRequired: boolean;
  /** Only these can be chosen. Without them, the person types. */
  options?: { value: string; label: string }[];
  placeholder?: string;
}

/** GET "/live-data/:source"; its parameters are the query. A refusal has an `error` to show. */
export interface LiveDataAnswer {
  data?: Record<string, unknown>;
}

export interface LiveDataRoutes {
  'GET /live-data': { answer: LiveDataSources };
}
