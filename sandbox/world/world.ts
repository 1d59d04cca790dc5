import { Accounts } from './accounts.ts';
import { Bags } from './bags.ts';
import { Chats } from './chats.ts';
import { Labels } from './labels.ts';
import { MediaLibrary } from './media_library.ts';
import { Notices } from './notices.ts';
import { Orders } from './orders.ts';
import { People } from './people.ts';
import { Posts } from './posts.ts';
import { Rooms } from './rooms.ts';
import { SeriesLibrary } from './series.ts';

/**
 * The data behind the sandbox: people and everything they make and do. The same at the start of every run, except for
 * times, which are relative to now. Kept in memory only.
 */
export class World {
  readonly media: MediaLibrary;
  readonly people: People;
  readonly accounts: Accounts;
  readonly posts: Posts;
  readonly rooms: Rooms;
  readonly series: SeriesLibrary;
  readonly chats: Chats;
  readonly notices: Notices;
  readonly labels: Labels;
  readonly bags: Bags;
  readonly orders = new Orders();
  /** The messages that people sent on the help page. */
  readonly feedback: { userId: string; text: string; application: string }[] = [];
  /** The latest version of the application, which the service offers as an update. */
  release = { version: '1.0.0', notes: '', forced: false };
  /** The picture shown at every second start, which opens one of the `web_pages`. */
  invitation: { title: string; pictureUrl: string; page: string } | null = null;

  /** `mediaUrl` is the base address of pictures and videos. */
  constructor(mediaUrl: string) {
    this.media = new MediaLibrary(mediaUrl);
    this.people = new People(this.media);
    this.accounts = new Accounts(this.people);
    this.labels = new Labels(this.people.all);
    this.posts = new Posts(this.people, this.media);
    this.rooms = new Rooms(this.people, this.media);
    this.bags = new Bags(this.rooms.gifts, this.media);
    this.series = new SeriesLibrary(this.people, this.media);
    this.chats = new Chats(this);
    this.notices = new Notices(this.media);
  }
}
