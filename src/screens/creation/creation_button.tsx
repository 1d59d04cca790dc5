import { Pressable } from '#ui_kit/pressable.tsx';
import { Text } from '#ui_kit/text.tsx';

/** Begins or sends something of the person's own; it stands in the middle near the page's bottom. */
export function CreationButton({ label, onPress }: { label: string; onPress: () => void }) {
  return (
    <Pressable
      onPress={onPress}
      style={{
        width: 220,
        height: 50,
        margin: '0 auto 20px',
        borderRadius: 25,
        background: 'linear-gradient(90deg, rgb(127 184 255), rgb(156 173 255))',
        textAlign: 'center',
      }}
    >
      <Text size={15} weight={600} color="#fff">
        {label}
      </Text>
    </Pressable>
  );
}
