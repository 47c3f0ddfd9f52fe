/** The name under which a device keeps health checks that have not reached the farm. */
export const keptChecks = 'health_checks';
