/*
 * Asks for the language before one is known, so the wording stands here in English and Persian at
 * once instead of going through the translated texts. A tap on a card passes its language code
 * straight to the parent, which decides what happens next. The page keeps no choice itself and
 * marks neither card as selected.
 */
import ArrowForward from '@mui/icons-material/ArrowForward'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import type { AppLocale } from '../../app/texts.ts'
import { PRODUCT_NAME } from '../../app/version.ts'
import { monospace, night, persianFont } from '../art/night.ts'
import reticle from '../art/reticle.svg'

/** The same in both languages: nobody has chosen one yet. */
export function LanguagePage({ onChoose }: { onChoose: (code: AppLocale) => void }) {
  // Each text sets its own direction, because the page cannot rely on the direction around it. In
  // the last line, bdi keeps the English and the Persian phrase apart, so that neither reorders
  // the other or the dot between them.
  return (
    <>
      <Box sx={{ flex: 1, minHeight: 180, display: 'grid', placeContent: 'center', justifyItems: 'center' }}>
        <img src={reticle} alt="" width={102} height={102} />
        <Box
          dir="ltr"
          sx={{ mt: '8px', fontFamily: monospace, fontSize: 12, letterSpacing: 3.6, color: night.grey }}
        >
          {PRODUCT_NAME.toUpperCase()}
        </Box>
      </Box>
      <Box component="h1" dir="ltr" lang="en" sx={{ m: 0, fontSize: 24, fontWeight: 700, lineHeight: 1.3 }}>
        Choose your language
      </Box>
      <Box
        dir="rtl"
        lang="fa"
        sx={{ mt: '6px', fontFamily: persianFont, fontSize: 16, lineHeight: 1.6, color: night.grey }}
      >
        زبان خود را انتخاب کنید
      </Box>
      <Box sx={{ mt: '22px', mb: '16px', display: 'grid', gap: '12px' }}>
        <LanguageCard title="English" subtitle="left to right · EN" code="en" onChoose={onChoose} />
        <LanguageCard title="فارسی" subtitle="FA · راست به چپ" code="fa" onChoose={onChoose} />
      </Box>
      <Box
        dir="ltr"
        sx={{ pb: 1, textAlign: 'center', fontFamily: persianFont, fontSize: 12, color: night.dim }}
      >
        <bdi>You can change this anytime</bdi> · <bdi>هر زمان قابل تغییر است</bdi>
      </Box>
    </>
  )
}

/**
 * Shows one language in its own script, direction and font, whatever the app is set to at the
 * moment.
 */
function LanguageCard({
  title,
  subtitle,
  code,
  onChoose,
}: {
  title: string
  subtitle: string
  code: AppLocale
  onChoose: (code: AppLocale) => void
}) {
  // Direction, fonts and arrow all follow from the code. For 'fa' the card runs right to left, so
  // textAlign 'start' means the right edge, and the arrow is mirrored to point left, towards the
  // end of the line. Any other code gets the left-to-right form, so another right-to-left language
  // would have to be added here.
  const rtl = code === 'fa'
  return (
    <ButtonBase
      dir={rtl ? 'rtl' : 'ltr'}
      lang={code}
      onClick={() => onChoose(code)}
      sx={{
        px: '20px',
        py: '16px',
        textAlign: 'start',
        borderRadius: '16px',
        color: night.text,
        bgcolor: night.plate,
        border: `1px solid ${night.line}`,
      }}
    >
      <Box sx={{ flex: 1 }}>
        <Box sx={{ fontFamily: rtl ? persianFont : undefined, fontSize: 19, fontWeight: 600 }}>{title}</Box>
        <Box sx={{ mt: '2px', fontFamily: rtl ? persianFont : monospace, fontSize: 12.5, color: night.grey }}>
          {subtitle}
        </Box>
      </Box>
      <ArrowForward
        sx={{ fontSize: 20, color: night.amber }}
        style={{ transform: rtl ? 'scaleX(-1)' : undefined }}
      />
    </ButtonBase>
  )
}
