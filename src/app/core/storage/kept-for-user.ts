/**
 * What somebody has made and the farm has not got yet, such as photos and health checks. It lies on
 * this device by user and farm until it is dropped: no logout and no other farm takes it away.
 */
import { inject } from '@angular/core';
import type { Services } from '../../services';
import { LoginService } from '../session/login-service';
import { StorageService } from './storage-service';

/**
 * Each thing is a record of its own, so that windows do not write over each other's. `kind` tells what
 * it is: "camera_images".
 */
export interface Kept {
  /** By id, in the order of the ids. */
  read(kind: string): Promise<ReadonlyMap<string, unknown>>;
  /** False when the device could not store it. */
  keep(kind: string, id: string, value: unknown): Promise<boolean>;
  /** The farm has it now, or the user gives it up. False when the device still has it. */
  drop(kind: string, id: string): Promise<boolean>;
}

export function keptWith({ login, storage }: Pick<Services, 'login' | 'storage'>): Kept {
  return {
    read: (kind) => storage.readKept(login.getOwner(), kind),
    keep: (kind, id, value) => storage.keep(login.getOwner(), kind, id, value),
    drop: (kind, id) => storage.dropKept(login.getOwner(), kind, id),
  };
}

/** `private readonly kept = injectKept();` */
export const injectKept = (): Kept =>
  keptWith({ login: inject(LoginService), storage: inject(StorageService) });
