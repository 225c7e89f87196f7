/*
 * Leads a new user through six pages, from the choice of language over four slides to the
 * permissions. One page number drives the pager, the dots, the header and the footer button, and
 * swipes, taps and the back action change it through the same clamped setter. The language is held
 * outside the screen in a shared value, so a choice on the first page or in the header reaches
 * whatever listens to it. The last page holds back the final button until the permissions page
 * reports that it has been answered.
 */
import ArrowBack from '@mui/icons-material/ArrowBack'
import ArrowForward from '@mui/icons-material/ArrowForward'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import { type CSSProperties, type ReactNode, useCallback, useState } from 'react'
import { setAppLanguage } from '../../app/language.ts'
import { clamp } from '../../app/numbers.ts'
import { type AppLocale, appLocale, tr } from '../../app/texts.ts'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { SwipePager } from '../../app/ui/SwipePager.tsx'
import { reducedMotion } from '../../app/ui/theme.tsx'
import { night, persianFont } from '../art/night.ts'
import { finishOnboarding } from './firstStart.ts'
import { LanguagePage } from './LanguagePage.tsx'
import { onboardingTexts as texts } from './onboardingTexts.ts'
import { PermissionsPage } from './PermissionsPage.tsx'
import { CadSlide, FormatsSlide, PrecisionSlide, ReceiversSlide } from './slides.tsx'

/**
 * Index of the permissions page, counted from 0. It must stay one less than the number of children
 * in the pager: the clamp, the Skip button, the dots and the final button all rely on it.
 */
const LAST_PAGE = 5

/**
 * Handed to the pager for its pages. The width is capped and centred for tablets, and the minimum
 * height keeps a page from being squeezed below its content on a low screen.
 */
const slideStyle: CSSProperties = {
  maxWidth: 560,
  minHeight: 'min-content',
  margin: '0 auto',
  paddingInline: 26,
  display: 'flex',
  flexDirection: 'column',
}

/** What a new user sees first: language, what the app does, permissions. */
export default function OnboardingScreen() {
  const t = useText()
  const [page, setPage] = useState(0)
  // Matters only on the last page, where it enables the final button. It lives here because the
  // footer with that button lies outside the permissions page.
  const [permissionsAnswered, setPermissionsAnswered] = useState(false)
  // Clamping lets callers pass page - 1 or page + 1 without checks: -1 becomes 0 and 6 becomes 5.
  // The empty dependency list keeps the function the same across renders.
  const goTo = useCallback((next: number) => setPage(clamp(next, 0, LAST_PAGE)), [])
  // Back goes one page back, and the guard answers false on each page. On the first page the clamp
  // keeps page 0, so nothing moves there.
  useBackGuard(() => {
    goTo(page - 1)
    return false
  })
  const lastPage = page === LAST_PAGE
  // The header controls and the footer button are hidden on page 0, where a language card is meant
  // to lead on. The dots and the pager stay usable there, so a user can also move on without
  // choosing. Skip goes to the permissions page rather than ending the introduction, so that page
  // is not passed over. The arrows are scaled by the reading direction, which keeps them pointing
  // the right way in both languages.
  return (
    <Box
      component="main"
      sx={{
        height: '100%',
        display: 'flex',
        flexDirection: 'column',
        color: night.text,
        '& button': { fontFamily: 'inherit' },
        bgcolor: night.background,
        backgroundImage: `radial-gradient(circle min(90vw, 40vh) at 50% -5%, rgba(246, 167, 59, 0.09), transparent),
          linear-gradient(rgba(255, 255, 255, 0.025) 1px, transparent 1px),
          linear-gradient(90deg, rgba(255, 255, 255, 0.025) 1px, transparent 1px)`,
        backgroundSize: 'auto, 44px 44px, 44px 44px',
        pt: 'env(safe-area-inset-top)',
        pb: 'env(safe-area-inset-bottom)',
      }}
    >
      <Box component="header" sx={{ height: 56, px: '13px', display: 'flex', alignItems: 'center', gap: 1 }}>
        <Fading shown={page >= 1}>
          <ButtonBase
            aria-label={t(tr('Back', 'بازگشت'))}
            onClick={() => goTo(page - 1)}
            sx={{ width: 48, height: 48, borderRadius: '50%' }}
          >
            <Box
              sx={{
                width: 38,
                height: 38,
                display: 'grid',
                placeItems: 'center',
                borderRadius: '50%',
                color: night.soft,
                bgcolor: 'rgba(255, 255, 255, 0.04)',
                border: '1px solid rgba(255, 255, 255, 0.14)',
              }}
            >
              <ArrowBack sx={{ fontSize: 20, transform: 'scaleX(var(--reading-direction))' }} />
            </Box>
          </ButtonBase>
        </Fading>
        <Box sx={{ flex: 1 }} />
        <Fading shown={page >= 1}>
          <LanguageSwitch />
        </Fading>
        <Fading shown={page >= 1 && !lastPage}>
          <ButtonBase
            onClick={() => goTo(LAST_PAGE)}
            sx={{
              minHeight: 48,
              px: 1,
              borderRadius: '10px',
              fontSize: 14,
              fontWeight: 500,
              color: night.grey,
            }}
          >
            {t(texts.skip)}
          </ButtonBase>
        </Fading>
      </Box>
      <SwipePager page={page} onPage={goTo} pageStyle={slideStyle}>
        <LanguagePage
          onChoose={(code) => {
            // Sets the language before moving on, so the first slide already comes up in it.
            // Choosing the language that is already set moves on as well.
            chooseLanguage(code)
            goTo(1)
          }}
        />
        <PrecisionSlide />
        <CadSlide />
        <FormatsSlide />
        <ReceiversSlide />
        <PermissionsPage onAnswered={setPermissionsAnswered} />
      </SwipePager>
      <Box component="footer" sx={{ px: '26px', pt: '2px', pb: '12px' }}>
        <PageDots page={page} onPage={goTo} />
        <Fading shown={page >= 1}>
          <ButtonBase
            disabled={lastPage && !permissionsAnswered}
            onClick={() => (lastPage ? void finishOnboarding() : goTo(page + 1))}
            sx={{
              width: '100%',
              height: 52,
              gap: '10px',
              borderRadius: '14px',
              fontSize: 16.5,
              fontWeight: 700,
              color: night.onAmber,
              bgcolor: night.amber,
              '&.Mui-disabled': { color: night.dim, bgcolor: 'rgba(255, 255, 255, 0.06)' },
            }}
          >
            {t(lastPage ? texts.start : texts.next)}
            {!lastPage && (
              <ArrowForward sx={{ fontSize: 18, transform: 'scaleX(var(--reading-direction))' }} />
            )}
          </ButtonBase>
        </Fading>
      </Box>
    </Box>
  )
}

/** The screen turns at once; the choice is stored behind it. */
function chooseLanguage(code: AppLocale): void {
  // The shared value comes first, since the switch and other listeners read it and need not wait
  // for the call below. Nothing here waits for that call or looks at its result, so the caller
  // goes on at once.
  appLocale.value = code
  void setAppLanguage(code)
}

/** A hidden element keeps its place and takes no taps. */
function Fading({ shown, children }: { shown: boolean; children: ReactNode }) {
  // Opacity alone would leave an unseen button open to taps, the keyboard and screen readers, and
  // inert closes it to all three. The children stay mounted, so the header and footer do not jump
  // as pages turn. The fade is dropped for users who ask for reduced motion.
  return (
    <Box
      inert={!shown}
      sx={{ opacity: shown ? 1 : 0, transition: 'opacity 350ms', [reducedMotion]: { transition: 'none' } }}
    >
      {children}
    </Box>
  )
}

/**
 * The short label is what the switch shows, and the full name is what a screen reader speaks. Only
 * Persian names a font, while English inherits the one around it.
 */
const languages: { code: AppLocale; label: string; name: string; font?: string }[] = [
  { code: 'en', label: 'EN', name: 'English' },
  { code: 'fa', label: 'فا', name: 'فارسی', font: persianFont },
]

function LanguageSwitch() {
  // Read from the shared value rather than kept as state, so the marked button is also right after
  // a choice made on the first page.
  const locale = useValue(appLocale)
  return (
    <Box
      sx={{
        display: 'flex',
        p: '3px',
        borderRadius: 99,
        bgcolor: 'rgba(255, 255, 255, 0.04)',
        border: `1px solid ${night.line}`,
      }}
    >
      {languages.map(({ code, label, name, font }) => (
        <ButtonBase
          key={code}
          aria-label={name}
          aria-pressed={locale === code}
          onClick={() => chooseLanguage(code)}
          sx={{
            minWidth: 46,
            height: 38,
            borderRadius: 99,
            fontSize: 12.5,
            fontWeight: 600,
            color: locale === code ? night.onAmber : night.grey,
            bgcolor: locale === code ? night.amber : 'transparent',
            transition: 'background-color 300ms, color 300ms',
          }}
        >
          <span style={{ fontFamily: font }}>{label}</span>
        </ButtonBase>
      ))}
    </Box>
  )
}

/**
 * Keeps no page of its own: a tap only reports the index, and the dot widens once the parent
 * passes the new page back.
 */
function PageDots({ page, onPage }: { page: number; onPage: (page: number) => void }) {
  const t = useText()
  // Shared by width and colour so both changes run together. The current dot grows from 8 to 26
  // pixels wide while the one before shrinks back.
  const curve = '450ms cubic-bezier(0.23, 1, 0.32, 1)'
  // Indexes count from 0 but are spoken from 1, so index 0 is read as page 1. The button around a
  // small dot is 16 by 28 pixels, which makes the 8 pixel dot easier to hit.
  return (
    <Box sx={{ display: 'flex', justifyContent: 'center', mb: '8px' }}>
      {Array.from({ length: LAST_PAGE + 1 }, (_, index) => (
        <ButtonBase
          key={index}
          aria-label={t(tr(`Page ${index + 1}`, `صفحه ${index + 1}`))}
          aria-current={index === page ? 'step' : undefined}
          onClick={() => onPage(index)}
          sx={{ px: '4px', height: 28, borderRadius: 99 }}
        >
          <Box
            sx={{
              width: index === page ? 26 : 8,
              height: 8,
              borderRadius: 99,
              bgcolor: index === page ? night.amber : 'rgba(255, 255, 255, 0.18)',
              transition: `width ${curve}, background-color ${curve}`,
              [reducedMotion]: { transition: 'none' },
            }}
          />
        </ButtonBase>
      ))}
    </Box>
  )
}
