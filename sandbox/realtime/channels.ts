import { randomUUID } from 'node:crypto';
import { type Publication, type Reply, writeReply } from './frames.ts';

/** Publications that a channel keeps for those who come back. */
const KEPT = 2000;

/** Takes a frame for the one who follows. */
export type Follower = (frame: Uint8Array) => void;

interface Channel {
  readonly epoch: string;
  /** Of the last publication. */
  offset: number;
  readonly history: Publication[];
  readonly followers: Set<Follower>;
}

interface Position {
  /** False for one who comes for the first time. */
  readonly recover: boolean;
  readonly epoch: string;
  readonly offset: number;
}

export class Channels {
  private readonly channels = new Map<string, Channel>();

  publish(name: string, content: string | Uint8Array): void {
    const channel = this.channel(name);
    const pub = { data: Buffer.from(content), offset: ++channel.offset };
    channel.history.push(pub);
    if (channel.history.length > KEPT) channel.history.shift();
    const frame = writeReply({ push: { channel: name, pub } });
    for (const follower of channel.followers) follower(frame);
  }

  /** From now on the follower gets what is published. The answer holds what they missed, if it is still here. */
  follow(name: string, follower: Follower, position: Position): NonNullable<Reply['subscribe']> {
    const { epoch, offset, history, followers } = this.channel(name);
    followers.add(follower);
    const missed = offset - position.offset;
    const recovered = position.recover && position.epoch === epoch && missed >= 0 && missed <= history.length;
    return {
      recoverable: true,
      positioned: true,
      epoch,
      offset: recovered ? position.offset : offset,
      was_recovering: position.recover,
      recovered,
      publications: recovered && missed > 0 ? history.slice(-missed) : [],
    };
  }

  leave(name: string, follower: Follower): void {
    this.channels.get(name)?.followers.delete(follower);
  }

  /** As after a restart of the server with nothing kept. */
  forgetHistory(): void {
    for (const [name, { followers }] of this.channels) this.channels.set(name, emptyChannel(followers));
  }

  private channel(name: string): Channel {
    const channel = this.channels.get(name) ?? emptyChannel();
    this.channels.set(name, channel);
    return channel;
  }
}

const emptyChannel = (followers = new Set<Follower>()): Channel => ({
  epoch: randomUUID(),
  offset: 0,
  history: [],
  followers,
});
