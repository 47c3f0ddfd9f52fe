import { ErrorHandler, inject, Injectable, Injector } from '@angular/core';
import { MissingCode } from '../core/app/missing-code';

/** How Angular names the error of an `@defer` block whose code could not be fetched. */
const missingPart = -750;

/** Hears of every error that nobody caught. */
@Injectable()
export class Failures extends ErrorHandler {
  private readonly injector = inject(Injector);

  override handleError(error: unknown): void {
    super.handleError(error);
    const { code } = error as { code?: unknown };
    if (code === missingPart) void this.injector.get(MissingCode).tell();
  }
}
