/** Answers what screens and services ask before they show or send something. */
import type { Services } from '../../services';
import { signal } from '@angular/core';
import type { BuildSettings, Environment } from '../../platform/build-settings';
import { intOf, isSet, recordOf } from '../values';
import type { UnknownRecord } from '../values';
import type { NeededRight, RightsArea } from './rights';

const fairDemoAreas: readonly RightsArea[] = ['sop', 'health_score_v2'];

type Needs = Pick<Services, 'config' | 'dataHandler' | 'devicesService' | 'login'>;

export class PermissionsService {
  private services?: Needs;
  // Absent until the services are wired: then nothing is permitted.
  private readonly internetState = signal<UnknownRecord>({});
  private readonly calfDataManagementServerStates = signal<UnknownRecord>({});

  constructor(private readonly settings: BuildSettings) {}

  initClasses(services: Needs): void {
    this.services = services;
    services.dataHandler.getMessage().subscribe(({ state, data }) => {
      const report = () => recordOf(recordOf(data)['data']);
      // On the farm network only the others name themselves, and replies to pages about one server.
      const isOther = isSet(recordOf(data)['velmora']);
      if (state === 'EVENT_INTERNET' && !isOther) this.internetState.set(report());
      if (state === 'CDM_SERVER_STATES') this.calfDataManagementServerStates.set(report());
    });
  }

  // Environment

  isApp(): boolean {
    return this.runsIn('VELMORA.APP', 'VELMORA.APP.LOCAL');
  }

  isCloudApp(): boolean {
    return this.runsIn('VELMORA.APP');
  }

  isBrowser(): boolean {
    return this.runsIn('VELMORA.NET', 'VELMORA.LOCAL');
  }

  isCloud(): boolean {
    return this.runsIn('VELMORA.APP', 'VELMORA.NET');
  }

  isLocal(): boolean {
    return this.runsIn('VELMORA.LOCAL', 'VELMORA.APP.LOCAL');
  }

  isLocalBrowser(): boolean {
    return this.runsIn('VELMORA.LOCAL');
  }

  isVelnet(): boolean {
    return this.runsIn('VELMORA.NET');
  }

  private runsIn(...environments: Environment[]): boolean {
    const environment = this.services?.config.getEnvironment();
    return environment !== undefined && environments.includes(environment);
  }

  // Roles and rights

  isDeveloper(): boolean {
    return isSet(this.services?.dataHandler.getSettings().is_developer);
  }

  /** Of the work instructions, who are also all those on one farm. */
  isSopDeveloper(): boolean {
    const farm = intOf(this.services?.login.getFarmId());
    return this.isDeveloper() || (isSet(farm) && farm === this.settings.developer_farm_id);
  }

  isAdmin(): boolean {
    return isSet(this.services?.dataHandler.getSettings().is_admin);
  }

  isService(): boolean {
    if (this.isBrowser() && isSet(this.services?.dataHandler.getSettings().is_service)) return true;
    return this.isLocal() && this.services?.login.getUserName() === this.settings.service_user_name;
  }

  /** Sensors are paired with phones only, and not by everybody yet. */
  hasBluetooth(): boolean {
    const config = this.services?.config;
    return isSet(config?.isMobile()) && (isSet(config?.is_demo_version()) || this.isDeveloper());
  }

  getUserAccess(...[right, area, item]: NeededRight): boolean {
    if (fairDemoAreas.includes(area) && this.isFairDemo()) return true;
    const rights: UnknownRecord = recordOf(this.services?.dataHandler.user_access[area]);
    const value = item ? recordOf(rights[item])[right] : rights[right];
    return value === 'granted' || value === 'granted_fixed';
  }

  private isFairDemo(): boolean {
    const user = this.services?.login.getUserName().toLowerCase();
    const fairUser = this.settings.fair_demo_user_name.toLowerCase();
    return isSet(this.services?.config.is_demo_version()) && user === fairUser;
  }

  // Machines and versions

  hasDrovik(): boolean {
    return this.hasType('API');
  }

  hasVorda(): boolean {
    return this.hasType('VORDA');
  }

  hasPvn4(): boolean {
    return this.hasType('PVN4');
  }

  private hasType(type: string): boolean {
    return isSet(this.services?.devicesService.getDeviceTypes()[type]);
  }

  /** Versions are numbers of a million for a, a thousand for b and c: 1005000 is 1.5.0. */
  checkDvxVersion(minimum: number): boolean {
    const controllers = this.services?.devicesService.getDvxDevices() ?? [];
    return controllers.some(({ packet_version }) => (intOf(packet_version) ?? 0) >= minimum);
  }

  verifyFeederPacketVersion(minimum: number | string, maximum: number | string): boolean {
    const feeders = this.services?.devicesService.getFeedersAsArray() ?? [];
    return feeders.some(({ packet_version }) => this.isWithin(packet_version, minimum, maximum));
  }

  /** Of the farm server: the one logged in to, or any of those the cloud knows. */
  verifyVelmoraVersion(minimum: number | string, maximum: number | string): boolean {
    if (this.isLocal()) {
      const version = this.services?.dataHandler.getLocalVelmoraVersion();
      return isSet(version) && this.isWithin(version, minimum, maximum);
    }
    const servers = this.services?.devicesService.getVelmoraDevices() ?? [];
    return servers.some(({ version }) => this.isWithin(version, minimum, maximum));
  }

  private isWithin(version: unknown, minimum: number | string, maximum: number | string): boolean {
    return isSet(this.services?.devicesService.isVersion(version, minimum, maximum));
  }

  // Links of the farm server

  /** A farm server that has not reported its link yet counts as one without. */
  cloudConnectionAllowed(): boolean {
    return !this.isLocal() || intOf(this.internetState()['v_internet_cloud']) === 1;
  }

  getCalfDataManagementStates(): UnknownRecord {
    return this.calfDataManagementServerStates();
  }
}
