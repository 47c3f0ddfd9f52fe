/** The five levels on which a feeder says how it fares, from the best to the worst. */
export const levels = [
  {
    status: 1,
    headline: 'HELP_OUTPUT_ALERT_1',
    text: 'NAV_HELP_system_status_normal_info',
  },
  {
    status: 2,
    headline: 'NAV_HELP_system_status_reserve',
    text: 'NAV_HELP_system_status_reserve_info',
  },
  {
    status: 3,
    headline: 'NAV_HELP_system_status_limit_normal',
    text: 'NAV_HELP_system_status_limit_normal_info',
  },
  {
    status: 4,
    headline: 'NAV_HELP_system_status_limit_feeding',
    text: 'NAV_HELP_system_status_limit_feeding_info',
  },
  {
    status: 5,
    headline: 'NAV_HELP_system_status_nofeeding',
    text: 'NAV_HELP_system_status_nofeeding_info',
  },
] as const;
