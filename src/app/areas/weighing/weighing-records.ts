/**
 * What scales tell, as they send it: many numbers come as text, and any field may be missing. A scale
 * is named by its MAC, and "CLOUD" stands for the weighings that the cloud keeps.
 */

export interface WeighingEntry {
  /** Of the scale; entries of "CLOUD" are known by their `cloud_id`. */
  id?: number | string;
  cloud_id?: number | string;
  /** The scale that weighed, also for entries of "CLOUD". */
  mac?: string;
  /** Unix seconds. */
  time?: number;
  /** In kg. */
  weight?: number | string;
  container?: number | string;
  /** Ear tag as 15 digits, where the scale could read one. */
  lom?: string;
  /** Stands in for the ear tag where there is none. */
  id_unidentified?: number | string;
  id_data?: Identification;
}

export type IdMode = 'id_iso' | 'id_number' | 'id_temporary';

export interface Identification extends Partial<Record<IdMode, number | string | null>> {
  id_mode?: IdMode | null;
  birth?: unknown;
  data?: unknown;
  mother_lom?: unknown;
  race_code?: unknown;
}

/** A colour by which a scale tells a calf without ear tag. */
export interface TemporaryId {
  id?: number | string;
  name?: string;
  colour?: string;
  active?: unknown;
  current_usage?: unknown;
}

export interface WeighingConfig {
  temporaryIds?: readonly TemporaryId[];
}

/** Weights in kg, daily gains in g. */
export interface Gain {
  /** Unix seconds. */
  time?: number;
  weight?: number;
  dwg?: number;
}

export interface AnalysedCalf {
  /** Unix seconds. */
  birth?: number;
  /** `wNo` counts them, `age` is in days. */
  weighings?: readonly {
    wNo?: number;
    id?: number | string;
    mac?: string;
    time?: number;
    weight?: number;
    age?: number;
  }[];
  analyse?: {
    dwg_total?: number;
    /** One for each weighing after the first. */
    dwg_split?: readonly (Gain & { age?: number })[];
    /** In the order of the clusters of the scale's analysis. */
    cluster?: readonly Gain[];
    /** By age in days. */
    control?: Readonly<Record<string, Gain>>;
  };
}

export interface Averages {
  weight_avg?: number;
  dwg_avg?: number;
  weight_cnt?: number;
  dwg_cnt?: number;
}

export interface AnalysedPeriod {
  /** Unix seconds. */
  start?: number;
  end?: number;
  analyse?: {
    overview?: { cnt?: number; min?: number; max?: number };
    dwg_total?: { avg?: number; std?: number };
    cluster?: readonly Averages[];
    /** By age in days. */
    control?: Readonly<Record<string, Averages>>;
  };
  /** The single daily gains of the period. */
  data?: { dwg_total?: readonly number[] };
}

export interface WeighingAnalysis {
  /** Bounds in kg; a scale may leave one open. */
  cluster?: readonly (readonly [lower?: number, upper?: number])[];
  overview_absolute?: Readonly<Record<string, AnalysedPeriod>>;
}

export interface DataproviderConfig {
  data?: Readonly<Record<string, { valid?: unknown; value?: number | string } | undefined>>;
}
