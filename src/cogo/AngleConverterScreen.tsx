/*
 * Turns one typed angle into rows of all notations, with no button to start it. The chosen format
 * and the text of the field are the whole state; each render parses the text again, and the
 * outcome decides what the result card gets. A number gives rows, undefined gives the error, and
 * anything else gives neither.
 */
import Clear from '@mui/icons-material/Clear'
import IconButton from '@mui/material/IconButton'
import { useState } from 'react'
import type { ScreenProps } from '../app/navigation.ts'
import { numberFieldText } from '../app/numbers.ts'
import { tr } from '../app/texts.ts'
import { ActionBar, MainActionButton } from '../app/ui/actions.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { LtrField, SignKey } from '../app/ui/NumberField.tsx'
import { ChoiceRow } from '../app/ui/rows.tsx'
import { Screen } from '../app/ui/Screen.tsx'
import { type AngleConverterFormat, angleFormats, angleNotations, parseAngleInput } from './angleNotations.ts'
import { ToolIllustrationCard, ToolInputCard, ToolResultCard, ToolSectionHeader } from './ToolPieces.tsx'

/**
 * The choices appear in the order in which angleFormats declares its keys. Object.keys is typed as
 * plain strings, hence the cast.
 */
const formats = Object.keys(angleFormats) as AngleConverterFormat[]

/** Shows a typed angle in all notations while it is typed. */
export default function AngleConverterScreen({ close }: ScreenProps) {
  const t = useText()
  // A change of format leaves the text alone and reads it anew: 100 typed as decimal degrees
  // becomes 100 gon, which is 90 degrees.
  const [format, setFormat] = useState<AngleConverterFormat>('decimalDegrees')
  // The text is kept rather than the parsed angle, so that unfinished input such as "12." is not
  // replaced by a formatted number.
  const [text, setText] = useState('')
  // Derived at each render and not stored, so the result cannot lag behind the text or the format.
  const angleDeg = parseAngleInput(text, format)
  const { label } = angleFormats[format]
  return (
    <Screen
      title={tr('Angle Converter', 'مبدل زاویه')}
      footer={
        <ActionBar>
          <MainActionButton label={tr('OK', 'تأیید')} onClick={close} />
        </ActionBar>
      }
    >
      <ToolIllustrationCard
        image="angleConverter"
        description={tr(
          'Enter an angle in any one format and convert it to all the other formats: decimal degrees, packed DMS, radian, gon and centesimal.',
          'یک زاویه را در هر قالبی وارد کنید و آن را به همه قالب‌های دیگر تبدیل کنید: درجه اعشاری، DMS فشرده، رادیان، گون و صدگانی.',
        )}
      />
      <ToolSectionHeader text={tr('Input', 'ورودی')} />
      <ToolInputCard>
        <ChoiceRow
          title={tr('Format', 'قالب')}
          value={format}
          items={formats}
          label={(each) => `\u2066${angleFormats[each].label}\u2069`}
          onChange={setFormat}
        />
        <LtrField
          label={t(tr(`Value (${label})`, `مقدار (\u2066${label}\u2069)`))}
          value={text}
          onChange={(event) => setText(numberFieldText(event.target.value))}
          slotProps={{
            htmlInput: { dir: 'ltr', inputMode: 'decimal', autoComplete: 'off' },
            input: {
              startAdornment: <SignKey value={text} onChange={setText} />,
              endAdornment: text !== '' && (
                <IconButton edge="end" aria-label={t(tr('Clear', 'پاک کردن'))} onClick={() => setText('')}>
                  <Clear />
                </IconButton>
              ),
            },
          }}
        />
      </ToolInputCard>
      <ToolResultCard
        title={tr('Result', 'نتیجه')}
        hint={tr(
          'Enter a value to see it in every angular format.',
          'یک مقدار وارد کنید تا در همه قالب‌های زاویه‌ای نمایش داده شود.',
        )}
        error={
          angleDeg === undefined
            ? tr('Invalid number for this format.', 'عدد نامعتبر برای این قالب.')
            : undefined
        }
        rows={typeof angleDeg === 'number' ? angleNotations(angleDeg) : undefined}
      />
    </Screen>
  )
}
