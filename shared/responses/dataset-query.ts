// A question about tables, as it is asked of the data engine, and its answer. Columns are named as their table names them; in
// a question about several tables also as "alias.column".

export interface DatasetQuery {
  groupBy?: readonly (string | { field: string; granularity?: string })[];
  aggregations?: readonly DatasetMeasure[];
  /** All of them hold. */
  filters?: readonly DatasetFilter[];
  /** A column of the answer. */
  sort?: string;
  order?: 'asc' | 'desc';
  limit?: number;
  /** One for each table after the first. */
  joins?: readonly DatasetJoin[];
}

export interface DatasetMeasure {
  /** "count", "count-unique", "sum", "avg", "min" or "max"; anything else counts rows. */
  mode: string;
  field?: string;
}

export type DatasetFilter = { field: string; op: string; value?: unknown } | { expr: DatasetExpression };

/** `op` of a call: a comparison, "and", "or", "not", or one of the four kinds of arithmetic. */
export type DatasetExpression =
  { op: string; args: readonly DatasetExpression[] } | { field: string } | { value: unknown };

export interface DatasetJoin {
  /** "inner", "left", "right" or "full". */
  type?: string;
  /** Pairs of columns that are equal. */
  on: readonly { left: string; right: string }[];
}

export interface DatasetResult {
  data: Record<string, unknown>[];
  /** Also counts the rows beyond the limit. */
  total: number;
  page: number;
  pageSize: number;
}
