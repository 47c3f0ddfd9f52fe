// Two people judge one calf for five days, each on a device of his own: checks are left half done and
// gone on with, one finds the worst while the other one sees nothing, and connections are lost.
import {
  createComponent,
  createEnvironmentInjector,
  EnvironmentInjector,
  ApplicationRef,
  type ComponentRef,
} from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { between, chance, pick } from '../../../../farm/chance';
import { BluetoothValues } from '../../areas/accessories/bluetooth-values';
import { HealthscorerService } from '../../areas/health/healthscorer-service';
import { NoticeOfUse } from '../../areas/health/notice-of-use';
import type { HealthScoreOverview } from '../../areas/health/valuation-records';
import { provideServices } from '../../provide-services';
import { World } from '../../testing/world';
import { HealthscorerValuationComponent } from './valuation/healthscorer-valuation.component';

const world = new World();
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(1000 * seconds);

const lifeId = '276000121300999';
/** More than any check has. */
const questions = 20;

interface Found {
  overview: HealthScoreOverview;
  /** When it was saved, and by whom. */
  at: number;
  by: Judge;
  /** The moment of the half done check that it goes on with. */
  begun?: number;
  /** The farm has it. */
  isSent?: boolean;
}

type Leaves = 'nothing' | 'level 2' | 'the temperature';

class Judge {
  isAway = false;
  private page?: ComponentRef<HealthscorerValuationComponent>;

  private constructor(
    private readonly health: HealthscorerService,
    private readonly injector: EnvironmentInjector,
  ) {}

  static async begin(user: string): Promise<Judge> {
    const found: { judge?: Judge } = {};
    const farm = () => (found.judge?.isAway ? undefined : world.farm);
    const app = await world.start({ farm });
    await world.logIn(app, user);
    const injector = createEnvironmentInjector(
      [...provideServices(app), BluetoothValues, HealthscorerService, NoticeOfUse],
      TestBed.inject(EnvironmentInjector),
    );
    const judge = new Judge(injector.get(HealthscorerService), injector);
    found.judge = judge;
    await pass(1);
    return judge;
  }

  /** By this one the calf stands among those at risk, or does not. */
  newest = async (): Promise<HealthScoreOverview | undefined> => {
    this.health.renew();
    await pass(1);
    return this.health.getCalfScores(lifeId, 1)[0];
  };

  get isJudging(): boolean {
    return this.page !== undefined;
  }

  async open(): Promise<void> {
    this.health.selectCalf(lifeId);
    const { injector } = this;
    this.page = createComponent(HealthscorerValuationComponent, { environmentInjector: injector });
    TestBed.inject(ApplicationRef).attachView(this.page.hostView);
    await pass(1);
  }

  private all(selector: string): HTMLElement[] {
    const element = this.page?.location.nativeElement as HTMLElement | undefined;
    return [...(element?.querySelectorAll<HTMLElement>(selector) ?? [])];
  }

  private async press(selector: string, place = 0): Promise<boolean> {
    const button = this.all(selector).at(place);
    button?.click();
    await pass(0.1);
    return button !== undefined;
  }

  /** Takes the best answers or the worst ones, saves them, and goes back to the list. */
  async finish(isIll: boolean, leaves: Leaves): Promise<Found> {
    const save = vi.spyOn(this.health, 'save');
    for (let question = 0; question < questions; question++) {
      if (leaves === 'level 2' && (await this.press('.prompt .button'))) break;
      await this.press('.prompt .primary');
      if (leaves === 'the temperature' && this.all('.options.figures').length > 0) {
        await this.press('.steps .button', -1);
      } else if (!(await this.press('.options > button', isIll ? -1 : 0))) break;
    }
    await this.press('app-valuation-answers .primary');
    const [, overview, , begun] = save.mock.calls[0] ?? expect.unreachable('Nothing was saved');
    save.mockRestore();
    const at = Date.now();
    await pass(1);
    this.page?.destroy();
    this.page = undefined;
    return { overview, at, by: this, begun: begun?.timestamp };
  }
}

/** What was found last; of two that have gone on with one half done check, the worse. */
const lastOf = (found: readonly Found[]): Found | undefined =>
  found
    .toSorted((a, b) => a.at - b.at)
    .reduce<Found | undefined>((last, next) => {
      const isOne = last?.begun !== undefined && last.begun === next.begun;
      return isOne && last.overview.points > next.overview.points ? last : next;
    }, undefined);

const outcomeOf = (overview?: HealthScoreOverview) =>
  overview && [overview.points, overview.state, ...overview.diseases.map((rule) => rule.ext_label)];

const turnsOfDay = 8;

test.each([
  [1, 'farmer', 'farmer'],
  [2, 'farmer', 'farmer'],
  [14, 'farmer', 'farmer'],
  // May not go on to the second level.
  [2, 'farmer', 'helper'],
])('%i: the calves at risk show what %s and %s have found last', async (seed, ...users) => {
  const draw = chance(seed, ...users);
  const judges = [await Judge.begin(users[0]), await Judge.begin(users[1])];
  const found: Found[] = [];
  // Told when it fails.
  const story: string[] = [];

  const takeTurn = async (judge: Judge): Promise<string> => {
    if (draw() < 0.25) {
      judge.isAway = !judge.isAway;
      world.farm.hangUp();
      // A check that waits is sent within a minute.
      await pass(70);
      return judge.isAway ? 'loses the farm' : 'is back';
    }
    if (!judge.isJudging) {
      await judge.open();
      return 'begins';
    }
    const leaves = pick(draw, ['nothing', 'nothing', 'level 2', 'the temperature'] as const);
    const one = await judge.finish(draw() < 0.5, leaves);
    found.push(one);
    return `finds ${outcomeOf(one.overview)?.join()}`;
  };

  for (const day of [6, 7, 8, 9, 10]) {
    vi.setSystemTime(new Date(2027, 2, day, 6));
    await pass(70);
    for (let turn = 0; turn < turnsOfDay; turn++) {
      vi.setSystemTime(Date.now() + 1000 * between(draw, 10, 3000));
      const judge = pick(draw, judges);
      const time = new Date().toISOString().slice(0, 19);
      story.push(`${time} ${judges.indexOf(judge)} ${await takeTurn(judge)}`);
      for (const one of found) one.isSent ||= !one.by.isAway;
      const expected = outcomeOf(lastOf(found.filter(({ isSent }) => isSent))?.overview);
      for (const { isAway, newest } of judges) {
        if (!isAway) expect(outcomeOf(await newest()), story.join('\n')).toEqual(expected);
      }
    }
  }
});
