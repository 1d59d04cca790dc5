import { randomUUID } from 'node:crypto';
import { type Publication, type Reply, writeReply } from './frames.ts';

/** How many publications a channel keeps for clients that reconnect. */
const MAX_KEPT_PUBLICATIONS = 2000;

/** Sends a frame to a subscriber. */
export type Follower = (frame: Uint8Array) => void;

interface Channel {
  readonly epoch: string;
  /** The offset of the last publication. */
  offset: number;
  readonly history: Publication[];
  readonly followers: Set<Follower>;
}

interface Position {
  /** False for a first subscription. */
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
    if (channel.history.length > MAX_KEPT_PUBLICATIONS) channel.history.shift();
    const frame = writeReply({ push: { channel: name, pub } });
    for (const follower of channel.followers) follower(frame);
  }

  /** Subscribes a follower. The reply contains the publications that they missed, if they are still kept. */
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

  /** Forgets all publications, as a restart of the server does. */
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
