/**
 * The health check in two levels, as the store of ear tags keeps it: what was answered in each check, and
 * what came of it.
 */
import type { LabelKey } from '../../core/format/label-keys';

/** A finding, and what this farm does about it. */
export interface DiseaseRule {
  /** The kind of illness. */
  simple_label: LabelKey;
  /** The finding itself. */
  ext_label: LabelKey;
  /** Actions: built-in ones are label keys, the farm's own are shown as typed. Absent until the farm has named some. */
  do?: string[];
}

/** What came of one check. */
export interface HealthScoreOverview {
  /** "lvl1": the second level is still open. */
  state?: 'lvl1' | 'lvl2';
  diseases: DiseaseRule[];
  /** Unix seconds; it tells the checks of a calf apart. */
  timestamp: number;
  points: number;
  max_points: number;
}

export type OptionKey = '1' | '2' | '3';

export interface QuestionOption {
  points: number;
  do?: { label: string; done: boolean }[];
  /** The questions that this answer opens, such as "level_2@respiration@eyes". */
  next?: string[];
  selected?: true;
}

export type Question = Partial<Record<OptionKey, QuestionOption>>;

export interface HealthCheckQuestionnaire {
  level_1: Record<string, Question>;
  /** By group. */
  level_2: Record<string, Record<string, Question>>;
}

/** One check as a whole: the questionnaire with the chosen answers marked. */
export interface HealthScoreDetail extends HealthCheckQuestionnaire {
  timestamp: number;
}
