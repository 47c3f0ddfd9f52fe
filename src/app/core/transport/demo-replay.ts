/** Answers commands from the recorded data of the demo farm, as if they were of today. */
import { intOf, isRecord, isSet, listOf, recordOf, type UnknownRecord } from '../values';
import type { CommandMessage } from './protocol';

const now = () => Math.floor(Date.now() / 1000);

export class DemoReplay {
  private readonly events: UnknownRecord;
  /** One answer per command. */
  private readonly commands: UnknownRecord;
  /** Answers that fit every feeder, station and calf. */
  private readonly allInOne: UnknownRecord;
  /** Answers found by fields of the request, and the messages to choose from. */
  private readonly byFields: UnknownRecord;
  private readonly choices = new Map<string, UnknownRecord[]>();

  constructor(set: UnknownRecord) {
    this.events = recordOf(set['events']);
    this.commands = recordOf(set['commands']);
    this.allInOne = recordOf(set['all_in_one_commands']);
    this.byFields = recordOf(set['commands_for_multiple_requests']);
    for (const [cmd, entry] of Object.entries(this.byFields)) {
      const messages = listOf(recordOf(entry)['messages']).filter(isRecord);
      const choices = messages.map((message) => withIds(cmd, message));
      this.choices.set(cmd, choices);
    }
  }

  /** The trade-fair user sees his own name, and has the rights that go with it. */
  nameUser(user_name: string): void {
    const login = recordOf(recordOf(this.commands['LOGIN'])['message']);
    const data = recordOf(login['data']);
    if (data['user_name']) data['user_name'] = user_name;
  }

  /** What the server pushes by itself, as JSON texts. */
  pushes(): string[] {
    const messages = Object.values(this.events).map((event) => recordOf(event)['message']);
    return messages.filter(isRecord).map((message) => JSON.stringify(message));
  }

  /** The answers to one command, as JSON texts; a command may have several or none. */
  answers(request: CommandMessage): string[] {
    const { cmd, token } = request;
    const texts: string[] = [];

    const allInOne = recordOf(this.allInOne[cmd]);
    const { STATION, feeder, api, velmora, CALF_iso } = request;
    for (const message of [allInOne['message']].flat().filter(isRecord)) {
      const address = { STATION, feeder, api, velmora, CALF_iso };
      const recorded = movedProcess(request, message);
      texts.push(upToDate(allInOne, { ...message, ...address, token }, recorded));
    }

    const command = recordOf(this.commands[cmd]);
    const answer = command['message'];
    if (isRecord(answer)) {
      const message = cmd === 'LOGIN' ? inLanguage(answer, request) : answer;
      texts.push(upToDate(command, { ...message, token }));
    }

    const byFields = recordOf(this.byFields[cmd]);
    const choice = this.find(request, listOf(byFields['find_by']));
    if (choice) {
      const recorded = cmd === 'GET_pvn4_box' ? lastFeeding(choice['data']) : undefined;
      texts.push(upToDate(byFields, { ...choice, token }, recorded));
    }
    return texts;
  }

  /** The first recorded answer that agrees with the request in every field of `findBy`. */
  private find(request: CommandMessage, findBy: unknown[]): UnknownRecord | undefined {
    if (findBy.length === 0) return undefined;
    const asked: UnknownRecord = { ...request };
    if (isSet(request.data)) asked['box_id'] = recordOf(request.data)['box_id'];
    if (request.cmd === 'GET_EXPORT_STATE') {
      const { api, feeder, vorda_api, vorda_feeder } = request.export_device ?? {};
      Object.assign(asked, { api, feeder, vorda_api, vorda_feeder });
    }
    const names = findBy.map(String).filter((name) => name !== 'STATION');
    // Feeders of the other family are named in fields of their own.
    const fields = names.map((name) => (isSet(asked[`vorda_${name}`]) ? `vorda_${name}` : name));
    return this.choices
      .get(request.cmd)
      ?.find((message) => fields.every((field) => message[field] === asked[field]));
  }
}

/** Most recorded answers name their calf or box inside their data. */
function withIds(cmd: string, message: UnknownRecord): UnknownRecord {
  if (!isSet(message['data'])) return message;
  const data = recordOf(message['data']);
  const calf = cmd === 'GET_CALF_summaries' ? Object.keys(data)[0] : data['CALF_iso'];
  const box = data['box_id'];
  return { ...message, CALF_iso: calf ?? message['CALF_iso'], box_id: box ?? message['box_id'] };
}

function inLanguage(login: UnknownRecord, request: CommandMessage): UnknownRecord {
  const language = request['demo_language_override'];
  const data = recordOf(login['data']);
  if (!isSet(language)) return login;
  const settings = { ...recordOf(data['settings']), language };
  return { ...login, data: { ...data, settings, language } };
}

/** When a box was last recorded: its newest feeding is to be the newest one of the demo too. */
function lastFeeding(data: unknown): number | undefined {
  const { birth, dosings } = recordOf(data);
  const feedings = listOf(dosings).map((dosing) => recordOf(dosing)['timestamp']);
  const times = [birth, ...feedings].map(intOf).filter((time) => time !== undefined);
  return times.length > 0 ? Math.max(...times) : undefined;
}

/** One recorded process stands for all of its kind: it begins when the one began that is asked for. */
function movedProcess({ cmd, data }: CommandMessage, answer: UnknownRecord): number | undefined {
  const { dataset_timestamp, start_timestamp } = recordOf(data);
  const [wanted, start] = [start_timestamp, recordOf(answer['data'])['start']].map(intOf);
  const isProcess =
    /^GET_archive_(heating_|cleaning_)?process$/.test(cmd) && isSet(dataset_timestamp);
  return isProcess && wanted && start ? now() - (wanted - start) : undefined;
}

/** The message as text, with its times moved by as much as has passed since it was recorded. */
function upToDate(entry: UnknownRecord, message: UnknownRecord, recorded?: number): string {
  const shift = now() - (recorded ?? intOf(entry['dataset_timestamp']) ?? now());
  const fields = Object.entries(recordOf(entry['modify_timestamp_fields']));
  const times = new Set(fields.filter(([, moved]) => isSet(moved)).map(([name]) => name));
  return JSON.stringify(message, (name, value: unknown) =>
    times.has(name) ? (intOf(value) ?? NaN) + shift : value,
  );
}
