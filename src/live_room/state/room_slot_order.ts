import { computed } from '@preact/signals-core';
import type { SettingsProvider } from '#account/settings_provider.ts';
import { enumeration, type MemberOf } from '#core/enumeration.ts';
import type { RoomMediaController } from '../video/room_media_controller.ts';
import type { RoomStateHolder } from './room_state_holder.ts';

/** The tools in the room's tool sheet, in their order. */
export const RoomSlotKind = enumeration('RoomSlotKind', {
  clearStage: {},
  messages: {},
  pipOn: {},
  pipOff: {},
  rooms: {},
  share: {},
});
export type RoomSlotKind = MemberOf<typeof RoomSlotKind>;

/** The available tools, in two rows. */
export class RoomSlotOrder {
  /** An open panel below the picture hides the tools that change the stage. */
  private readonly stageFree = computed(() => this.media.coveredBelow.value <= 0);

  readonly lowSlots = computed(() =>
    this.stageFree.value ? [RoomSlotKind.clearStage, RoomSlotKind.messages] : [RoomSlotKind.messages],
  );

  readonly highSlots = computed(() => {
    const slots: RoomSlotKind[] = [];
    if (this.settings.pipCapable) {
      slots.push(this.settings.settings.value.pictureInPicture ? RoomSlotKind.pipOn : RoomSlotKind.pipOff);
    }
    if (this.stageFree.value) slots.push(RoomSlotKind.rooms);
    if (this.room.detail.value?.qrText) slots.push(RoomSlotKind.share);
    return slots;
  });

  constructor(
    private readonly room: Pick<RoomStateHolder, 'detail'>,
    private readonly media: Pick<RoomMediaController, 'coveredBelow'>,
    private readonly settings: Pick<SettingsProvider, 'settings' | 'pipCapable'>,
  ) {}
}
